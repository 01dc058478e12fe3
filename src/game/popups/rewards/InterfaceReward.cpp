#include "game/popups/rewards/InterfaceReward.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/content/AddressableManager.h"
#include "game/content/AvatarsProvider.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/widgets/items/GoodAssets.h"

namespace Corvex {

using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(InterfaceReward)

namespace {

bool HasOwnPicture(IconType type) {
    return type == IconType::Souvenier || type == IconType::TileSetTile || type == IconType::Avatar ||
           type == IconType::Frame;
}

// Returns the downloaded avatars if there are any, because they may be newer than the avatars that came with the game.
const AvatarsProvider& GetAvatars() {
    return *DataFramework::Get<AddressableManager>()->GetBuiltInOrNewerAsset<AvatarsProviderAddressable>();
}

}  // namespace

void InterfaceReward::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, container, picture, amountObject, amountText, durationText, animator);
}

void InterfaceReward::OnCreate() {
    ASSERT_PRESENT(container, picture);
    if (animator) animator->SetEnabled(false);
}

void InterfaceReward::SetIconType(IconType type) {
    iconType = type;
    if (!HasOwnPicture(type)) picture->SetSprite(GoodAssets::GetIcon(type));
}

// Shows the reward, and how many of it there are. Rewards that work for some time, such as unlimited lives, have a duration
// instead of an amount.
void InterfaceReward::SetAmount(int newAmount) {
    amount = newAmount;
    container->SetActive(amount > 0);
    if (!amountObject) return;
    amountObject->SetActive(amount > 1 && !GoodAssets::IsDurationItem(iconType));
    amountText->SetText(fmt::to_string(amount));
}

void InterfaceReward::SetDuration(Extension::TimeSpan duration) {
    if (durationText) durationText->SetText(FormatDuration(duration));
}

void InterfaceReward::SetAvatarSprite(int avatarId) { SetSprite(GetAvatars().GetPlayerAvatar(avatarId)); }
void InterfaceReward::SetFrameSprite(int frameId) { SetSprite(GetAvatars().GetPlayerFrame(frameId)); }

// Shows that another item has arrived at this counter.
void InterfaceReward::Bounce() {
    bounce.Stop();
    container->GetTransform().SetLocalScale({1.25f, 1.25f, 1});
    bounce = Commands::RunOn(Commands::Sequence(Commands::ScaleTo(container, 0.94f, 0.2, Ease::OutBounce()),
                                                Commands::ScaleTo(container, 1, 0.2, Ease::OutQuad())),
                             *this);
}

void InterfaceReward::ShowAnimation() {
    if (animator) animator->SetEnabled(true);
}

void InterfaceReward::StopAnimation() {
    if (animator) animator->SetEnabled(false);
}

// Some rewards, such as unlimited lives, work for a limited time. Returns this time as a short text, for example "30m" or "3h".
// Below two hours, whole hours would be too inaccurate: "90m" is better than "1h".
std::string InterfaceReward::FormatDuration(Extension::TimeSpan duration) {
    using namespace std::chrono_literals;
    const bool isAboutFullHour = duration % 1h < 2min;   // for example "1h" instead of "61m"
    const bool useMinutes = duration < 2h && !isAboutFullHour;
    const auto unit = useMinutes ? TimeHelper::TimeUnits::Minutes : TimeHelper::TimeUnits::None;   // `None`: the largest unit
    return TimeHelper::GenerateTimeString("", duration, "", /*useFullWords=*/false, /*addOne=*/false, unit);
}

}  // namespace Corvex
