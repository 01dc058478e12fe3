#include "game/social/feed/EOCGiftBoxItem.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/social/ClubPage.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using namespace AnalyticsDataDispatching;
using Clubs::ClubGiftBox;

REGISTER_COMPONENT(EOCGiftBoxItem)

namespace {

// Returns true if the player has received their share of a gift box.
bool HasClaimed(const ClubGiftBox& box) {
    const auto me = box.allowedClaimers.find(GetConfiguration().myLinkedCognitoId);
    return me != box.allowedClaimers.end() && me->second;   // the value tells whether a member has claimed it
}

// Opens a popup with the contents of a gift box. The box looks the same as in the chat: `spriteId` is 0 for the smallest box, which
// is GiftType::Friendship1, and 2 for the largest.
void ShowGift(const ClubGiftBox& box) {
    constexpr int firstType = static_cast<int>(GiftType::Friendship1), lastType = static_cast<int>(GiftType::Friendship3);
    GiftEffectData data;
    data.gift.goods = box.bundle;
    data.gift.giftType = static_cast<GiftType>(firstType + std::clamp(box.spriteId, 0, lastType - firstType));
    Popup::PopupManager::GetInstance().ShowPopup<GiftEffect>(Popup::OpenFlags::None, data);
}

}  // namespace

void EOCGiftBoxItem::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, claimButton, claimedText, giftBoxes, bodyText, playerImage);
}

void EOCGiftBoxItem::OnCreate() {
    claimButton->SetYieldListener([this] { return ClaimGift(); }, /*unlockAfterAction=*/false);
}

// Members of a club can buy gift boxes for all others. Shows such a box in the club's chat, with the picture and the name of the
// member who has given it. All others see a button that claims their share, or a text if they have already done that.
void EOCGiftBoxItem::Show(ClubGiftBox& giftBox) {
    const ClubSettings& clubs = GetPlayer().GetSettings().GetClubSettings();
    ShowClaimed(HasClaimed(giftBox));
    const bool isGifter = IsMe(giftBox.gifter.id);   // the player has given the box to the others, so they can't claim it
    if (isGifter) {
        claimButton->GetObject().SetActive(false);
        claimedText->SetActive(false);
    }
    for (int i = 0; i < std::ssize(giftBoxes); ++i) giftBoxes[i]->SetActive(i == giftBox.spriteId);   // shows one of the pictures
    const std::string name = "<size=120%><b>" + Engine::Text::Escape(clubs.GetUserName(giftBox.gifter)) + "</b></size>";
    bodyText->SetText(isGifter ? Translate("club_giftBoxSent_you_message") : Translate("club_giftBoxSent_message", name));
    playerImage->SetProfile(giftBox.gifter.id, clubs.GetClubProfile().get());
    GetTransform().SetHeight(isGifter ? givenHeight : receivedHeight);
}

void EOCGiftBoxItem::ShowClaimed(bool isClaimed) {
    claimButton->GetObject().SetActive(!isClaimed);
    claimedText->SetActive(isClaimed);
}

// A member of the club has bought a gift box for everybody. This is called when the player taps the button that claims their share.
// While this function runs, the button is locked and shows a spinner. It stays locked afterwards, unless onFailure() unlocks it.
Engine::Routine EOCGiftBoxItem::ClaimGift() {
    const auto box = record;
    const auto self = Engine::Handle(this);
    const auto onResult = [box](const ClubGiftBox& claimedBox) {
        Bundle goods = claimedBox.bundle;
        GetPlayer().GetConsumables().UpdateVirtualGoods(
            {ItemAction::SocialGift, ItemReceivedReason::EOCFriendshipBox, ItemReceivedReasonGroup::Clubs}, &goods);
        GetPlayer().GetSettings().GetClubSettings().ChangeClub([&](Clubs::PrivateClubProfile& club) {
            const auto latest = std::ranges::find(club.giftBoxes, box->id, &ClubGiftBox::id);
            // true means that this member has claimed their share
            if (latest != club.giftBoxes.end()) latest->allowedClaimers[GetConfiguration().myLinkedCognitoId] = true;
        });
        ShowGift(claimedBox);
    };
    const auto onFailure = [self](const ComposedErrorCode& failure) {
        if (self) self->claimButton->SetLock(false);   // lets the player try again
        const bool wasRefused = failure.errorType == LambdaErrorType::Error;   // false if there was no response
        if (wasRefused) ClubPage::HandleClubsApiError(failure);                // tells the player why
    };
    const auto call = DataFramework::Get<AWSCognitoLambda>()->ClaimGiftBox(
        box->id, {.onResult = onResult, .onFailure = onFailure});
    co_await CloudFrountRequestExtension::Wait(call);
}

}  // namespace Corvex::Zuzivaz
