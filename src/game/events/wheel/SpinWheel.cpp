#include "game/events/wheel/SpinWheel.h"

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/ErrorCodes.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/events/wheel/PopupDailySpinGolden.h"
#include "game/events/wheel/SpinWheelPopups.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Popup::PopupManager;
using SpinState = LuckyWheelSetting::SpinState;

namespace {

LuckyWheelSetting& GetWheel() { return GetPlayer().GetProgress().GetEvent<LuckyWheelSetting>(); }

// Adds what the player has won at a wheel to their goods. Returns what they got.
Bundle Grant(const Bundle& won, ItemReceivedReason reason) {
    // A bundle can also contain other things than goods, for example pictures. The wheels don't show them, so they aren't a part of
    // the prize.
    Bundle prize;
    prize.id = won.id;
    prize.goods = won.goods;
    GetPlayer().GetConsumables().UpdateVirtualGoods({ItemAction::Bonus, reason, ItemReceivedReasonGroup::Spin}, &prize);
    return prize;
}

// Tells the player how many stars they still have to win in levels before they can spin the free wheel.
void ShowMissingStars() {
    const int missing = GetWheel().GetMissingStars();
    Zuzivaz::SpinWheelNeedStarPUData data;
    data.text =
        missing > 1 ? Translate("pa_store_spinStarsNotReachedToast", missing) : Translate("pa_store_spinStarNotReachedToast");
    PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupSpinWheelNeedStars>(Popup::OpenFlags::None, data);
    GetWheel().ReportStep("SpinWheelFreeStarsNeededPopupView", {{"currentStarAmount", GetWheel().GetStarsForSpinCollected()}});
}

// Returns why the game can't use the server now, or an empty value if it can.
std::optional<ErrorCodes> FindConnectionError() {
    if (!DataFramework::Get<NetworkReachabilityChecker>()->IsLastReachable()) return ErrorCodes::internetIsUnreachable;
    if (!DataFramework::Get<AWSCognitoLambda>()->HasFinishedGetConfiguration()) return ErrorCodes::serverNotSeenThisSession;
    return std::nullopt;
}

// Each day, the player can win goods at two wheels. The first one is free, but the player needs some stars from levels for it.
// After that, they can pay to spin the golden wheel. Called when the player taps the button for the wheels. Opens the wheel that
// they can spin now. If there is none, a message explains why.
void OpenIfPossible(bool fromEventPage) {
    LuckyWheelSetting& wheel = GetWheel();
    if (!wheel.IsActive()) return;
    const auto connectionError = FindConnectionError();   // the wheels need the server
    if (connectionError) {
        PopupManager::GetInstance().ShowServerUnreachable(*connectionError);
        return;
    }
    switch (wheel.GetSpinAvailableState()) {
        case SpinState::NoConfiguration: return;
        case SpinState::ClaimedToday: return PopupManager::GetInstance().ShowToast(Translate("pa_store_spinAlreadyUsedToast"));
        case SpinState::StarsNeeded:
            if (!wheel.GetPurchasedGoldenSpin()) return ShowMissingStars();
            SpinWheel::Open(/*openGoldenSpin=*/true);   // the player has already paid for this spin, which needs no stars
            return;
        case SpinState::Claimable:
            // Reports the tap to analytics, where the names contain "Free" for both wheels.
            wheel.ReportStep(fromEventPage ? "SpinWheelFreeEventButtonClick" : "SpinWheelFreeMainMenuButtonClick");
            const bool isFreeSpinUsed = wheel.GetClaimedNormalSpin();
            SpinWheel::Open(/*openGoldenSpin=*/isFreeSpinUsed);
            return;
    }
}

}  // namespace

void SpinWheel::TryToOpen(bool fromEventPage) {
    // The game only checks the network every 10 seconds. If it was lost, the player may just have turned it on again.
    const auto network = DataFramework::Get<NetworkReachabilityChecker>();
    if (!network->IsLastReachable()) network->ForceCheck();
    OpenIfPossible(fromEventPage);
}

// Opens the free wheel or the golden wheel, at which players can win goods once a day. Returns false if that isn't possible.
bool SpinWheel::Open(bool openGoldenSpin) {
    LuckyWheelSetting& wheel = GetWheel();
    const bool hasPrizes = wheel.CheckSpinWheelData();
    if (!hasPrizes) return false;
    const bool isGoldenSpinUsed = wheel.GetClaimedGoldenSpin();
    if (openGoldenSpin && isGoldenSpinUsed) return false;
    if (openGoldenSpin) {
        PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupDailySpinGolden>();
    } else {
        PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupDailySpin>();
    }
    wheel.ReportStep(openGoldenSpin ? "SpinWheelGoldenSpinOpen" : "SpinWheelFreeSpinOpen");
    return true;
}

Bundle SpinWheel::GrantFreePrize(const Bundle& won) {
    GetWheel().ClaimNormalSpin(won.id);
    return Grant(won, ItemReceivedReason::Spin);
}

Bundle SpinWheel::GrantGoldenPrize(const Bundle& won) {
    GetWheel().ClaimGoldenSpin(won.id);
    return Grant(won, ItemReceivedReason::GoldenSpin);
}

}  // namespace Corvex
