#include "game/store/piggybank/PiggyBankButton.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/ErrorCodes.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/framework/RunWhenServerAnswers.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/ProgressStruct.h"
#include "game/state/trees/UserConsumables.h"
#include "game/store/piggybank/PiggyBankManager.h"
#include "game/store/piggybank/PiggyBankStatusIcon.h"
#include "game/store/piggybank/PopupPiggyBankOverview.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Popup::PopupManager;

REGISTER_COMPONENT(PiggyBankButton)

namespace {

int GetGold() { return GetPlayer().GetConsumables().GetPiggyBankGold(); }
bool IsInLevel() { return DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "ZuzivazScene"; }

}  // namespace

void PiggyBankButton::Describe(Engine::Fields& fields) {
    RewardedButton::Describe(fields);
    AUTHORED(fields, piggyBankIcon);
}

// The button is only visible while the player has a piggy bank.
void PiggyBankButton::OnCreate() {
    ASSERT_PRESENT(piggyBankIcon);
    GetComponentInChildren<Engine::Button>(/*withInactive=*/true)->clicked.Add(this, &PiggyBankButton::OnPressed);
    GetPlayer().GetConsumables().PiggyBankGoldChanged().Add(*this, [this](auto&) { OnGoldChanged(); });
    const auto bank = DataFramework::Get<PiggyBankManager>();
    bank->statusChange.Add(*this, [this, bank] {
        if (IsInLevel()) return;   // UpdateProgress() is called when the player returns to the map
        // The player may have loaded their progress from another device. The piggy bank can be locked there.
        if (!bank->IsUnlocked()) return GetObject().SetActive(false);
        // Runs on the manager, because this button is still inactive if the player has only just got a piggy bank.
        Commands::RunOn(UpdateProgress(GetGold()), PopupManager::GetInstance());
    });
    shownGold = GetGold();
    GetObject().SetActive(bank->IsUnlocked());
}

void PiggyBankButton::OnEnable() { StartRoutine(FollowSale()); }

// Updates the button every second, because a sale can start or end, and has a countdown.
Engine::Routine PiggyBankButton::FollowSale() {
    for (;;) {
        ShowGold(shownGold);
        co_await Engine::RealSeconds{1};
    }
}

void PiggyBankButton::ShowGold(int gold) {
    const int maxGold = DataFramework::Get<GameConfigBehaviour>()->GetUI().piggyBank.maxGoldPurchase;
    shownGold = std::min(gold, maxGold);
    piggyBankIcon->ForceUpdate(shownGold, maxGold, /*showMaxNotifications=*/true, /*isInMap=*/true);
}

// Gold that the player wins in a level is only shown when it has flown to this button.
void PiggyBankButton::OnGoldChanged() {
    const bool wasEmptied = GetGold() == 0;
    if (wasEmptied || !IsInLevel()) ShowGold(GetGold());
}

// --- Showing new gold after a level

// Shows how much gold the piggy bank contains. If this is the player's first gold, lets the button grow beyond its size, and back.
CommandEnumerator PiggyBankButton::UpdateProgress(int current) {
    ShowGold(current);
    if (GetObject().IsActiveSelf()) co_return;
    GetTransform().SetLocalScale(Engine::Vector3(0));
    GetObject().SetActive(true);
    co_yield Commands::ScaleTo(*this, 1.25f, 0.5, Ease::InOutSin());
    co_yield Commands::ScaleTo(*this, 1, 0.5, Ease::InOutSin());
}

int PiggyBankButton::TakeNewRewardCount(const ProgressStruct& progress) const {
    return std::max(0, progress.piggyBankCoinsNew - progress.piggyBankCoinsOld);
}

void PiggyBankButton::AnimateButtonWithRewards() {
    RewardedButton::AnimateButtonWithRewards();
    ShowGold(shownGold + 1);
}

void PiggyBankButton::AnimateButtonRewardsSkip(int numRewardsWon) {
    RewardedButton::AnimateButtonRewardsSkip(numRewardsWon);
    ShowGold(GetGold());
}

// --- Opening the popup

// Opens the popup that sells the gold in the piggy bank. That needs the server, so the tap may have to wait for its answer. If
// there is none after some time, RunWhenServerAnswers() goes on anyway, and the player sees an error message.
void PiggyBankButton::OnPressed() {
    Popup::RunWhenServerAnswers([] {
        PopupManager& popups = PopupManager::GetInstance();
        if (!DataFramework::Get<AWSCognitoLambda>()->HasSeenServer()) {
            popups.ShowServerUnreachable(ErrorCodes::internetIsUnreachable);
        } else {
            popups.ShowPopup(Zuzivaz::PopupPiggyBankOverviewBase::GetPopupForStatus(), Popup::OpenFlags::None, {});
        }
    });
}

}  // namespace Corvex
