#pragma once

#include "game/config/records/Bundle.h"
#include "game/foundation/settings/SettingsGenericList.h"

namespace Corvex {

class UserConsumables;
class UserSettings;

// What was delivered for money and the backend may not know yet. The store brings nothing twice: where the backend's copy takes
// the place of the player's state, what that copy lacks is granted once more.
class PaidGoods {
public:
    struct Purchase {
        std::string transactionId;
        Bundle goods;
        int offerId = -1, offerVariantId = 1;   // that it was bought from
    };

    void Add(const Purchase& purchase);   // once it is granted
    std::vector<std::string> GetUnsynced() const;   // their transactions
    void SetSynced(const std::vector<std::string>& transactions);
    void GrantMissing(UserConsumables& consumables, UserSettings& settings);

private:
    friend class UserSettings;   // saves them
    JsonSetting<std::vector<Purchase>> unsynced{"unsyncedPurchases", {}};
    SettingsGenericList<std::string> granted{"grantedPurchases"};   // the last ones; each copy lists those that it has

    bool MarkAsGranted(const std::string& transactionId);   // false: it was
};
extern template class JsonSetting<std::vector<PaidGoods::Purchase>>;

}  // namespace Corvex
