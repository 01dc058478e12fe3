#include "game/events/pass/BattlePassEnterButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/events/BattlePassManager.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Assertions::Assert;

REGISTER_COMPONENT(BattlePassEnterButton)

void BattlePassEnterButton::Describe(Engine::Fields& fields) {
    RewardedButton::Describe(fields);
    LIST_FIELDS(fields, buttonText, numberText, fillImg);
}

void BattlePassEnterButton::OnCreate() {
    instance = this;
    Assert::IsNotNull(buttonText, "buttonText");
    Assert::IsNotNull(numberText, "numberText");
    Assert::IsNotNull(fillImg, "fillImg");
    const auto pass = BattlePassManager::GetInstance();
    GetComponentInChildren<Engine::Button>(/*withInactive=*/true)->clicked.Add(*this, [pass] { pass->OpenBattlePassPage(); });
    pass->onUpdateUI.Add(this, &BattlePassEnterButton::UpdateUI);
    pass->UpdateState();
    UpdateUI();
}

int BattlePassEnterButton::TakeNewRewardCount(const ProgressStruct&) const {
    return BattlePassManager::GetInstance()->TakeAddedPointsOnMapReturn();
}

// The button on the map is hidden without a city pass. It shows how many rewards the player can claim, and how close they are to
// the next stage.
void BattlePassEnterButton::UpdateUI() {
    const auto pass = BattlePassManager::GetInstance();
    const bool isShown = pass->GetBPState() == BattlePassState::Running && pass->IsAddressableReady();
    GetObject().SetActive(isShown);
    if (!isShown) return;
    const int rewards = pass->GetAvailableRewardsAmount(), required = pass->GetPointsRequired(pass->GetCurrentLevel());
    numberText->GetObject().GetParent()->SetActive(rewards >= 1);
    numberText->SetText(fmt::to_string(rewards));
    const float share = static_cast<float>(pass->GetCollectedPoints()) / static_cast<float>(std::max(required, 1));
    // The picture's round frame covers both ends of the fill, so only fill amounts from 0.2 to 0.8 are visible.
    fillImg->SetFillAmount(required < 1 ? 1 : share * 0.6f + 0.2f);
}

void BattlePassEnterButton::OnUpdate() {
    const auto pass = BattlePassManager::GetInstance();
    buttonText->SetText(pass->HasEnded() ? Translate("generic_ended") : pass->GetRemainingTimeText());
}

}  // namespace Corvex
