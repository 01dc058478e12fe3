#pragma once

#include <map>
#include <optional>
#include <string>

#include "game/backend/records/ClubRecords.h"
#include "game/config/records/Bundle.h"

namespace Corvex {

// What came of a purchase, in the store or at the backend.
struct PurchaseResult {
    std::string error;   // none if it succeeded
    Bundle bundle;
    bool isPurchaseRestoration = false;
    bool isTestPurchase = false;
    std::string transactionId;
    std::map<GoodType, int> protectedGoods;       // counts that the backend dictates
    std::optional<Clubs::ClubGiftBox> giftBox;    // for the player's club
};

}  // namespace Corvex
