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

// What the player has paid for, on whichever of his phones. The store brings nothing twice: where one of two games takes
// the place of the other, it is granted once more what only that one had. So it comes along from phone to phone and from
// account to account; but to no more of them than one player has, or he could hand it on to all his friends.
class PaidGoods {
public:
    struct Purchase {
        std::string transactionId;
        Bundle goods;
        int offerId = -1, offerVariantId = 1;   // that it was bought from
        std::set<std::string> places = {};      // where it came along: each phone, with each account that it was in
    };

    bool Has(const std::string& transactionId) const;
    void Add(const Purchase& purchase);   // once it is granted
    std::vector<Purchase> GetLatest() const { return latest.GetParsedValue(); }
    void GrantMissing(const std::vector<Purchase>& ofOtherGame, std::int64_t account, UserConsumables& consumables,
                      UserSettings& settings);   // the account is known by the time at which it was made

    static inline std::size_t mostPlaces = 4;   // but in tests, whose player installs the game anew each minute

private:
    void NotePlace(const std::string& place, const std::vector<Purchase>& ofOtherGame);

    friend class UserSettings;   // saves them
    JsonSetting<std::vector<Purchase>> latest{"unsyncedPurchases", {}};   // as they were called once
    SettingsGenericList<std::string> granted{"grantedPurchases"};         // all, also those long ago
};
extern template class JsonSetting<std::vector<PaidGoods::Purchase>>;

}  // namespace Corvex
