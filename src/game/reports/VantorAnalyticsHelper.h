#pragma once

#include <string>
#include <vector>

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/words/TileTypes.h"
#include "sdk/analytics/events/App.h"
#include "sdk/analytics/events/Transactions.h"

namespace Corvex::AnalyticsDataDispatching {

// Says what the player owns, in the words of the maker's collector.
class VantorAnalyticsHelper {
public:
    enum ItemTypes {
        GoodItems = 1, Pictures = 2, Frames = 4, TilesetStones = 8, Tilesets = 16, Collectables = 32, PiggyBank = 64, All = -1
    };
    struct ItemAnalyticsData {
        std::string key;     // "powerUpBomb"
        int amount = 0;      // of goods that last for a while, in minutes
        int goldValue = 0;   // of all of them
    };
    static std::vector<ItemAnalyticsData> GetAllItemAnalyticsData(int itemTypes = All);

    static vn::analytics::event::GameBalances GetGameBalances();
    // What a grant or a spending has changed, with what is there now; and what that is worth in gold, by "goldCreditValue".
    static std::vector<vn::analytics::event::BalanceChange> GetBalanceChanges(const AnalyticsItemReceivedData& record);
    static std::vector<std::pair<std::string, int>> GetValueChanges(const AnalyticsItemReceivedData& record);

    static vn::analytics::event::ConnectionType GetConnectionType();
    static vn::analytics::event::CurrencyType GetCurrencyType(const std::string& code);   // "EUR"
    static Zuzivaz::SpecialType GetSpecialTypeFromString(const std::string& type);        // none, and told, if it is no name
    static std::string GetApplicationCd();   // the collector's number for the game in this store; empty in others
};

}  // namespace Corvex::AnalyticsDataDispatching
