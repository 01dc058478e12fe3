#pragma once

#include "game/config/records/Bundle.h"
#include "game/foundation/settings/SettingsGenericList.h"

namespace Corvex {

class UserConsumables;
class UserSettings;

// What was delivered for money on this device. The store brings nothing twice: where the backend's copy takes the place of the
// player's state, what that copy lacks is granted once more. That goes also for a guest who finds back to his account.
class PaidGoods {
public:
    struct Purchase {
        std::string transactionId;
        Bundle goods;
        int offerId = -1, offerVariantId = 1;   // that it was bought from
        std::int64_t account = 0;               // that the backend has it in, by the time at which that was made; 0: none yet
    };

    bool Has(const std::string& transactionId) const;   // this game, wherever it was bought
    void Add(const Purchase& purchase);                 // once it is granted
    std::vector<std::string> GetTransactions() const;
    void SetSynced(const std::vector<std::string>& transactions, std::int64_t account);
    bool GrantMissing(UserConsumables& consumables, UserSettings& settings, std::int64_t account);   // whether there was any

private:
    friend class UserSettings;   // saves them
    JsonSetting<std::vector<Purchase>> bought{"unsyncedPurchases", {}};   // the last ones, on this device
    SettingsGenericList<std::string> granted{"grantedPurchases"};   // the last ones; each copy lists those that it has

    bool MarkAsGranted(const std::string& transactionId);   // false: it was
};
extern template class JsonSetting<std::vector<PaidGoods::Purchase>>;

}  // namespace Corvex
