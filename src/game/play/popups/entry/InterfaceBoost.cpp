#include "game/play/popups/entry/InterfaceBoost.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/hud/PowerUpLook.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

using enum InterfaceBoost::BoostUIState;

REGISTER_COMPONENT(InterfaceBoost)

namespace {

struct Look {
    const char* button;
    const char* circle = "";
    const char* content = "";   // picture in the circle; if empty, the circle contains the amount
};
constexpr Look looks[] = {   // indexed by BoostUIState
    {"level/slot_locked"},
    {"level/slot_empty", "level/circle_green", "level/circle_plus"},
    {"level/slot_idle", "level/circle_red"},
    {"level/slot_unlimited", "level/circle_green", "level/circle_check"},
    {"level/slot_chosen", "level/circle_green", "level/circle_check"},
    {"level/slot_lucky", "level/circle_green", "level/circle_check"},
    {"level/slot_video", "level/circle_blue", "level/circle_check"},
};

// Hides the image if `sprite` is empty.
void Show(Engine::Image& image, std::string_view sprite) {
    image.GetObject().SetActive(!sprite.empty());
    if (!sprite.empty()) image.SetSprite(Engine::Sprite::Find(sprite));
}

}  // namespace

void InterfaceBoost::Describe(Engine::Fields& fields) {
    AUTHORED(fields, selection, type, lockGO, timeBarGo, movingBackground, buttonImage, boosterImage, circleImage,
             circleContentImage, unlockLevelText, circleAmountText, timeLeftText, boosterIcon, superBoosterIcon,
             boosterAdAnimator);
}

void InterfaceBoost::OnCreate() {
    kind = std::ranges::find(boosterKinds, type, &BoosterKind::name);
    if (kind == std::end(boosterKinds)) throw std::invalid_argument("unknown booster " + type);
    selection->selectionChanged.Add(this, &InterfaceBoost::UpdateContent);
}

void InterfaceBoost::OnEnable() {
    boosterImage->SetSprite(GetBoosterIcon());
    unlockLevelText->SetText(PowerUpLook::DescribeUnlockLevel(kind->GetIntroductionLevel()));
}

Engine::SpriteRef InterfaceBoost::GetBoosterIcon() const {
    const auto& superBooster = GetPlayer().GetProgress().GetEvent<SuperBoosterSetting>();
    const bool isSuper = superBoosterIcon && superBooster.IsActive() && superBooster.IsActivatedForBooster(type);
    return isSuper ? superBoosterIcon : boosterIcon;
}

void InterfaceBoost::SetEnabled(bool enable) {
    isLocked = !enable;
    if (isLocked) SetSelected(false, false);
    UpdateContent();
}

void InterfaceBoost::ResetUI() {
    selectedByLuckyStreak = false;
    selection->Deselect(false);
    UpdateContent();
}

void InterfaceBoost::ResetAfterPlay() {
    selection->ForgetAds();
    ResetUI();
}

void InterfaceBoost::SetSelected(bool selected, bool selectedWithAds) {
    if (selected) selection->Select(selectedWithAds);
    else selection->Deselect(true);
}

void InterfaceBoost::SetSelectedByLuckyStreak(bool selected) {
    selectedByLuckyStreak = selected;
    UpdateContent();
}

void InterfaceBoost::SetAmountAndUnlimitedTime(int newAmount, double newUnlimitedTimeLeft) {
    unlimitedTimeLeft = newUnlimitedTimeLeft;
    amount = newAmount;
    UpdateContent();
}

void InterfaceBoost::OnUpdate() {
    const int now = GetPlayer().GetConsumables().GetGoodOnHold(*UserConsumables::GetBoostGoodType(kind->type));
    if (std::exchange(onHold, now) != now) UpdateContent();
}

InterfaceBoost::BoostUIState InterfaceBoost::GetState() const {
    if (isLocked) return Locked;
    if (IsUnlimitedTime()) return UnlimitedUsageInTime;
    if (selectedByLuckyStreak) return SelectedByClover;
    if (selection->IsSelected()) return selection->IsSelectedWithAds() ? SelectedWithAds : Selected;
    return amount > onHold ? Idle : Empty;
}

void InterfaceBoost::UpdateContent() {
    const BoostUIState state = GetState();
    if (state == UnlimitedUsageInTime) selection->Deselect(false);   // unlimited boosters are used without being selected
    const Look& look = looks[static_cast<int>(state)];
    buttonImage->SetSprite(Engine::Sprite::Find(look.button));
    Show(*circleImage, look.circle);
    Show(*circleContentImage, look.content);
    boosterImage->GetObject().SetActive(state != Locked);
    lockGO->SetActive(state == Locked);
    movingBackground->SetActive(state == SelectedWithAds);

    const int maximum = GetConfiguration().GetAmountCapForBoost(kind->type);
    circleAmountText->SetText(state == Idle ? Extension::StringExtensions::ToAmountText(amount - onHold, maximum, 99) : "");
    timeBarGo->SetActive(state == UnlimitedUsageInTime);
    const Extension::TimeSpan timeLeft = std::chrono::seconds(static_cast<int>(unlimitedTimeLeft));
    timeLeftText->SetText(TimeHelper::GenerateTimeString("", timeLeft, "", false, true));
}

}  // namespace Corvex::Zuzivaz
