#pragma once

#include <string>
#include <vector>

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/words/TileTypes.h"
#include "sdk/analytics/events/App.h"
#include "sdk/analytics/events/Transactions.h"

namespace Corvex::AnalyticsDataDispatching {

// Converts data of the game to the types of the Vantor SDKs.
class VantorAnalyticsHelper {
public:
    enum ItemTypes {
        GoodItems = 1, Pictures = 2, Frames = 4, TilesetStones = 8, Tilesets = 16, Collectables = 32, PiggyBank = 64, All = -1
    };
    struct ItemAnalyticsData {
        std::string key;     // for example "powerUpBomb"
        int amount = 0;      // in minutes for goods that last for a limited time
        int goldValue = 0;   // value of the whole amount; for souvenirs, the price of a single one
    };
    static std::vector<ItemAnalyticsData> GetAllItemAnalyticsData(int itemTypes = All);

    static vn::analytics::event::GameBalances GetGameBalances();
    // GetBalanceChanges() returns which goods the player got or spent, and their new amounts. GetValueChanges() returns
    // their values in gold, with names such as "goldCreditValue".
    static std::vector<vn::analytics::event::BalanceChange> GetBalanceChanges(const AnalyticsItemReceivedData& record);
    static std::vector<std::pair<std::string, int>> GetValueChanges(const AnalyticsItemReceivedData& record);

    static vn::analytics::event::ConnectionType GetConnectionType();
    static vn::analytics::event::CurrencyType GetCurrencyType(const std::string& code);   // for example "EUR"
    static Zuzivaz::SpecialType GetSpecialTypeFromString(const std::string& type);        // logs an error if unknown
    static std::string GetApplicationCd();   // the collector's number for the game in this store; empty if unknown
};

}  // namespace Corvex::AnalyticsDataDispatching
