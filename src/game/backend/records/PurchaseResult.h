#pragma once

#include <map>
#include <optional>
#include <string>

#include "game/backend/records/ClubRecords.h"
#include "game/config/records/Bundle.h"

namespace Corvex {

// The result of a purchase: with money in the store, or with shells (the currency of the Lantern Festival) at the backend.
struct PurchaseResult {
    std::string error;   // empty if the purchase has succeeded
    Bundle bundle;
    bool isPurchaseRestoration = false;
    bool isTestPurchase = false;
    std::string transactionId;
    std::map<GoodType, int> protectedGoods;       // the player's new amounts, which replace those on the device
    std::optional<Clubs::ClubGiftBox> giftBox;    // the gift box that the player's club gets
};

}  // namespace Corvex
