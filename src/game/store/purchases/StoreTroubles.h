#pragma once

#include <optional>
#include <set>
#include <string>

#include "game/store/purchases/IStore.h"

namespace Corvex {

// What goes wrong at the store within this program: for tests, and for people who want to see what the game makes of it.
struct StoreTroubles {
    enum class Death { None, OncePaid, WhenAskedToConfirm, OnceConfirmed };   // the process is killed there

    std::optional<InitializationFailureReason> initializationFailure;
    bool startsNever = false;
    std::set<std::string> missingStoreIds;
    std::string currency;                            // in place of the store's

    double answerAfter = 1;                          // seconds, whatever it is asked
    std::optional<PurchaseFailureReason> refusal;    // of the next purchase
    std::string code, message;
    bool isPaymentOpen = false;                      // until the next start
    bool isDeclinedThen = false;                     // and not paid
    bool isReportLost = false;                       // in this run
    bool isReportedTwice = false;
    bool isReceiptForged = false;
    Death death = Death::None;

    static StoreTroubles& Get() {
        static StoreTroubles troubles;
        return troubles;
    }
};

}  // namespace Corvex
