#pragma once

#include <optional>
#include <set>
#include <string>

#include "game/store/purchases/IStore.h"

namespace Corvex {

// Problems that the simulated store can have. Tests use them, and testers can try out how the game reacts.
struct StoreTroubles {
    enum class Death { None, AfterPayment, BeforeConfirmation, AfterConfirmation };   // when the process is killed

    std::optional<InitializationFailureReason> initializationFailure;
    bool neverStarts = false;
    std::set<std::string> missingStoreIds;
    std::string currency;                           // replaces the store's currency

    double answerAfter = 1;                         // seconds that the store needs for each answer
    std::optional<PurchaseFailureReason> refusal;   // reason why the next purchase is refused
    std::string code, message;
    bool isPaymentOpen = false;                     // the next payment isn't completed until the game is started again
    bool isDeclinedThen = false;                    // payments that are still open when the game is started again are declined
    bool isReportLost = false;                      // payments aren't reported until the game is started again
    bool isReportedTwice = false;
    bool isReceiptForged = false;
    Death death = Death::None;

    static StoreTroubles& Get() {
        static StoreTroubles troubles;
        return troubles;
    }
};

}  // namespace Corvex
