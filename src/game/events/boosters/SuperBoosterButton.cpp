#include "game/events/boosters/SuperBoosterButton.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/boosters/SuperBoosterEventPopup.h"
#include "game/events/boosters/SuperBoosterLook.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

REGISTER_COMPONENT(SuperBoosterButton)

namespace {

SuperBoosterSetting& GetBooster() { return GetPlayer().GetProgress().GetEvent<SuperBoosterSetting>(); }

}  // namespace

void SuperBoosterButton::Describe(Engine::Fields& fields) {
    EventButton::Describe(fields);
    LIST_FIELDS(fields, fillImage, backImage);
}

void SuperBoosterButton::OnCreate() {
    instance = this;
    EventButton::OnCreate();
}

EventSetting& SuperBoosterButton::GetSetting() const { return GetBooster(); }
bool SuperBoosterButton::IsAvailable() const { return GetBooster().IsActive(); }

// Fills the button's picture with each won level. It is full when the player has earned the super booster.
void SuperBoosterButton::UpdateUI() {
    EventButton::UpdateUI();
    if (!IsAvailable()) return;
    const SuperBoosterSetting& booster = GetBooster();
    const SuperBoosterLook pictures(booster.GetCurrentBoosterType());
    backImage->SetSprite(pictures.GetPicture("back"));
    fillImage->SetSprite(pictures.GetPicture("front"));
    const float share = static_cast<float>(booster.GetCurrentWins()) / static_cast<float>(std::max(booster.GetWinsToActivate(), 1));
    // The picture's round frame covers both ends of the fill, so only fill amounts from 0.2 to 0.8 are visible.
    fillImage->SetFillAmount(booster.GetBoosterActivated() ? 1 : share * 0.6f + 0.2f);
}

void SuperBoosterButton::OnPressed() {
    Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::SuperBoosterEventPopup>();
}

// The event is over. Lets the map show the popup about it as soon as possible.
void SuperBoosterButton::OnTimeOver() {
    GetBooster().RequestEndPopupIfOver();
    const auto& map = Popup::PopupManager::GetInstance().GetLevelMap();
    if (map) map->TryShowEvents(/*force=*/true);
}

// --- Animation after a won level

MainScreenRewardType SuperBoosterButton::GetRewardType() const {
    return GetBooster().GetCurrentBoosterType() == "Storm" ? MainScreenRewardType::SuperStorm : MainScreenRewardType::SuperBomb;
}
int SuperBoosterButton::TakeNewRewardCount(const ProgressStruct&) const {
    return IsAvailable() && GetBooster().GetHasNewsForMap() ? 1 : 0;
}

void SuperBoosterButton::AnimateButtonWithRewards() {
    EventButton::AnimateButtonWithRewards();
    UpdateUI();
}
void SuperBoosterButton::AnimateButtonNoRewardsWon() {
    EventButton::AnimateButtonNoRewardsWon();
    UpdateUI();
}
void SuperBoosterButton::AnimateButtonRewardsSkip(int numRewardsWon) {
    EventButton::AnimateButtonRewardsSkip(numRewardsWon);
    UpdateUI();
}

}  // namespace Corvex
