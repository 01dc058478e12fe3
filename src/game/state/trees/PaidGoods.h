#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

#include "game/config/records/Bundle.h"
#include "game/foundation/settings/SettingsGenericList.h"

namespace Corvex {

class UserConsumables;
class UserSettings;

// The player's purchases for real money, on all of their devices. If one saved state replaces another, purchases that
// only the replaced state has would be lost, because the store delivers nothing twice. So GrantMissing() grants them
// again.
//
// A "place" is a device with an account. Each purchase can only be granted in a limited number of places. Otherwise
// players could pass it on to their friends.
class PaidGoods {
public:
    struct Purchase {
        std::string transactionId;
        Bundle goods;
        int offerId = -1, offerVariantId = 1;   // the offer that contained this purchase, or -1
        std::set<std::string> places = {};      // see GetPlace() in PaidGoods.cpp
    };

    bool Has(const std::string& transactionId) const;
    void Add(const Purchase& purchase);   // call this when the purchase has been granted
    std::vector<Purchase> GetLatest() const { return latest.GetParsedValue(); }
    void GrantMissing(const std::vector<Purchase>& otherPurchases, std::int64_t account, UserConsumables& consumables,
                      UserSettings& settings);   // `account` is the creation date of the account, which identifies it

    static inline std::size_t maxPlaces = 4;   // tests use a higher limit, because their player often reinstalls the game

private:
    void Grant(const Purchase& purchase, UserConsumables& consumables, UserSettings& settings);
    void NotePlace(const std::string& place, const std::vector<Purchase>& otherPurchases);

    friend class UserSettings;   // it saves these settings
    JsonSetting<std::vector<Purchase>> latest{"unsyncedPurchases", {}};   // this name comes from an older version
    SettingsGenericList<std::string> granted{"grantedPurchases"};         // all transaction IDs, even old ones
};
extern template class JsonSetting<std::vector<PaidGoods::Purchase>>;

}  // namespace Corvex
