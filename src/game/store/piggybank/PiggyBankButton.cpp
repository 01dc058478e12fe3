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
    LIST_FIELDS(fields, piggyBankIcon);
}

// Prepares the button of the piggy bank on the map. It is invisible until the player gets the first gold for the piggy bank.
void PiggyBankButton::OnCreate() {
    ASSERT_PRESENT(piggyBankIcon);
    GetComponentInChildren<Engine::Button>(/*withInactive=*/true)->clicked.Add(this, &PiggyBankButton::OnPressed);
    GetPlayer().GetConsumables().PiggyBankGoldChanged().Add(*this, [this](auto&) { OnGoldChanged(); });
    const auto bank = DataFramework::Get<PiggyBankManager>();
    bank->statusChange.Add(*this, [this] { OnStatusChanged(); });
    shownGold = GetGold();
    GetObject().SetActive(bank->IsUnlocked());
}

// Called when the piggy bank has become full or empty, for example, or when the player gets the first gold for it.
void PiggyBankButton::OnStatusChanged() {
    if (IsInLevel()) return;   // the button will show the change when the player returns to the map
    const bool hasPiggyBank = DataFramework::Get<PiggyBankManager>()->IsUnlocked();
    if (hasPiggyBank) {
        // This button can't run the animation itself, because it is still inactive if the player has only just got a piggy bank.
        Commands::RunOn(UpdateProgress(GetGold()), PopupManager::GetInstance());
    } else {   // the player has loaded an earlier state of their game, for example from another device
        GetObject().SetActive(false);
    }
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

// Called when the player taps the piggy bank on the map. Opens a popup in which they can buy the gold that is in it. This only
// works if the server has answered since the start of the game.
void PiggyBankButton::OnPressed() {
    PopupManager& popups = PopupManager::GetInstance();
    if (DataFramework::Get<AWSCognitoLambda>()->HasFinishedGetConfiguration()) {
        popups.ShowPopup(Zuzivaz::PopupPiggyBankOverviewBase::GetPopupForStatus(), Popup::OpenFlags::None, {});
    } else {
        popups.ShowServerUnreachable(ErrorCodes::internetIsUnreachable);
    }
}

}  // namespace Corvex
