#pragma once

#include "game/config/records/Bundle.h"
#include "game/foundation/settings/SettingsGenericList.h"

namespace Corvex {

class UserConsumables;
class UserSettings;

// What the player has paid for, on whichever of his phones. The store brings nothing twice: where one of two games takes
// the place of the other, it is granted once more what only that one had.
class PaidGoods {
public:
    struct Purchase {
        std::string transactionId;
        Bundle goods;
        int offerId = -1, offerVariantId = 1;   // that it was bought from
    };

    bool Has(const std::string& transactionId) const;
    void Add(const Purchase& purchase);   // once it is granted
    std::vector<Purchase> GetLatest() const { return latest.GetParsedValue(); }
    void GrantMissing(const std::vector<Purchase>& ofOtherGame, UserConsumables& consumables, UserSettings& settings);

private:
    friend class UserSettings;   // saves them
    JsonSetting<std::vector<Purchase>> latest{"unsyncedPurchases", {}};   // as they were called once
    SettingsGenericList<std::string> granted{"grantedPurchases"};         // all, also those long ago
};
extern template class JsonSetting<std::vector<PaidGoods::Purchase>>;

}  // namespace Corvex
