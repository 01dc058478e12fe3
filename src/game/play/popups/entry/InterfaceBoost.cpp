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
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

using Extension::StringExtensions;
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
    LIST_FIELDS(fields, selection, type, lockGO, timeBarGo, movingBackground, buttonImage, boosterImage, circleImage,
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
    // The first level has too few tiles for some boosters. It locks them even if the player has unlocked them long ago.
    unlockLevelText->GetObject().SetActive(!kind->IsIntroduced());
}

Engine::SpriteRef InterfaceBoost::GetBoosterIcon() const {
    const auto& superBooster = GetPlayer().GetProgress().GetEvent<SuperBoosterSetting>();
    const bool isSuper = superBoosterIcon && superBooster.IsActive() && superBooster.IsActivatedForBooster(type);
    return isSuper ? superBoosterIcon : boosterIcon;
}

void InterfaceBoost::SetEnabled(bool enable) {
    isLocked = !enable;
    if (isLocked) Deselect();
    UpdateContent();
}

void InterfaceBoost::ResetUI() {
    selectedByLuckyStreak = false;
    selection->Deselect(/*invokeCallBack=*/false);
    UpdateContent();
}

void InterfaceBoost::ResetAfterPlay() {
    selection->ForgetAds();
    ResetUI();
}

void InterfaceBoost::Select(bool isFromVideo) { selection->Select(isFromVideo); }
void InterfaceBoost::Deselect() { selection->Deselect(/*invokeCallBack=*/true); }

void InterfaceBoost::SetSelectedByLuckyStreak(bool selected) {
    selectedByLuckyStreak = selected;
    UpdateContent();
}

void InterfaceBoost::SetAmountAndUnlimitedTime(int newAmount, double newUnlimitedTimeLeft) {
    unlimitedTimeLeft = newUnlimitedTimeLeft;
    amount = newAmount;
    UpdateContent();
}

// Decides how the slot looks. If several states apply, the first one counts.
InterfaceBoost::BoostUIState InterfaceBoost::GetState() const {
    if (isLocked) return Locked;
    if (IsUnlimitedTime()) return UnlimitedUsageInTime;
    if (selectedByLuckyStreak) return SelectedByClover;   // a clover is the sign of the lucky streak
    if (selection->IsSelected()) return selection->IsSelectedWithAds() ? SelectedWithAds : Selected;
    return amount > 0 ? Idle : Empty;
}

// Before a level, players select boosters. This slot shows one kind of booster. Updates the slot: it has a lock if the player
// doesn't know the booster yet, or a check mark if it is selected. Otherwise, it shows how many the player has.
void InterfaceBoost::UpdateContent() {
    const BoostUIState state = GetState();
    const bool isUnlimited = state == UnlimitedUsageInTime;   // for some time, the player has this booster in each level
    if (isUnlimited) selection->Deselect(/*invokeCallBack=*/false);   // it is used anyway
    const Look& look = looks[static_cast<int>(state)];
    buttonImage->SetSprite(Engine::Sprite::Find(look.button));
    Show(*circleImage, look.circle);   // the circle contains a picture, such as the check mark, or the number
    Show(*circleContentImage, look.content);
    boosterImage->GetObject().SetActive(state != Locked);
    lockGO->SetActive(state == Locked);
    movingBackground->SetActive(state == SelectedWithAds);   // the player has got the booster for watching a video
    circleAmountText->SetText(state == Idle ? GetAmountText() : "");

    timeBarGo->SetActive(isUnlimited);
    const auto timeLeft = std::chrono::duration_cast<Extension::TimeSpan>(std::chrono::duration<double>(unlimitedTimeLeft));
    // `addOne` rounds up: 4 hours and 20 minutes are "5h".
    timeLeftText->SetText(TimeHelper::GenerateTimeString("", timeLeft, "", /*useFullWords=*/false, /*addOne=*/true));
}

// Returns how many of these boosters the player has. The configuration can limit how many they may have. Then the text also
// contains this limit: "5/10".
std::string InterfaceBoost::GetAmountText() const {
    constexpr int highestDisplayedNumber = 99;
    const int maxStock = GetConfiguration().GetAmountCapForBoost(kind->type);
    return StringExtensions::ToAmountText(amount, maxStock, highestDisplayedNumber);
}

}  // namespace Corvex::Zuzivaz
