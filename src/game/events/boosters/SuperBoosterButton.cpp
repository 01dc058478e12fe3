#include "game/events/boosters/SuperBoosterButton.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/events/boosters/SuperBoosterEventPopup.h"
#include "game/events/boosters/SuperBoosterLook.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

using Extension::DateTimeExtension;
using Extension::Int64Extension;

REGISTER_COMPONENT(SuperBoosterButton)

namespace {

SuperBoosterSetting& GetSetting() { return DataFramework::Get<UserDataBehaviour>()->GetProgress().GetSuperBoosterSetting(); }

}  // namespace

void SuperBoosterButton::Describe(Engine::Fields& fields) {
    AnimatableButton::Describe(fields);
    AUTHORED(fields, look, button, fillImage, backImage, timeText);
}

void SuperBoosterButton::OnCreate() {
    instance = this;
    button->clicked.Add(this, &SuperBoosterButton::OnPressed);
    UpdateUI();
}

// The picture's round edge hides the ends of the fill.
void SuperBoosterButton::UpdateUI() {
    const SuperBoosterSetting& setting = GetSetting();
    look->SetActive(setting.IsActive());
    if (!setting.IsActive()) return;
    const SuperBoosterLook pictures(setting.GetCurrentBoosterType());
    backImage->SetSprite(pictures.GetPicture("back"));
    fillImage->SetSprite(pictures.GetPicture("front"));
    const float share = static_cast<float>(setting.GetCurrentWins()) / static_cast<float>(std::max(setting.GetWinsToActivate(), 1));
    fillImage->SetFillAmount(setting.GetBoosterActivated() ? 1 : share * 0.6f + 0.2f);
}

void SuperBoosterButton::OnUpdate() {
    SuperBoosterSetting& setting = GetSetting();
    if (!setting.IsActive()) return Hide();
    if (!look->IsActiveSelf()) UpdateUI();
    const auto end = Int64Extension::ToDateTime(setting.GetEndTimestamp(*setting.GetCurrentConfig(), false), false);
    timeText->SetText(DateTimeExtension::GenerateShortDurationString(end));
    if (end >= Engine::Clock::GetUtc()) return;
    setting.SetEndPopupPending();
    const auto& map = Popup::PopupManager::GetInstance().GetLevelMap();
    if (map) map->TryShowEvents(true);
}

void SuperBoosterButton::OnPressed() {
    Popup::PopupManager::GetInstance().ShowPU<Zuzivaz::SuperBoosterEventPopup>();
}

void SuperBoosterButton::AnimateButtonWithRewards() {
    AnimatableButton::AnimateButtonWithRewards();
    UpdateUI();
}
void SuperBoosterButton::AnimateButtonNoRewardsWon() {
    AnimatableButton::AnimateButtonNoRewardsWon();
    UpdateUI();
}
void SuperBoosterButton::AnimateButtonRewardsSkip(int numRewardsWon) {
    AnimatableButton::AnimateButtonRewardsSkip(numRewardsWon);
    UpdateUI();
}

}  // namespace Corvex
