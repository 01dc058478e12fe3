#include "game/reports/VantorAnalyticsHelper.h"

#include <algorithm>
#include <cctype>
#include <cmath>

#include "engine/core/Enum.h"
#include "engine/core/Log.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

using namespace vn::analytics::event;

using Items = std::vector<VantorAnalyticsHelper::ItemAnalyticsData>;

struct Good {
    GoodType type;
    std::string key;
};

// Returns all kinds of goods, with the keys that the collector expects. These are their names with a small first letter.
const std::vector<Good>& GetGoods() {
    static const std::vector<Good> goods = [] {
        std::vector<Good> list;
        for (auto& [type, name] : Engine::GetEnumNames<GoodType>()) {
            list.push_back({type, std::string(name)});
            list.back().key[0] = static_cast<char>(std::tolower(static_cast<unsigned char>(name[0])));
        }
        return list;
    }();
    return goods;
}

// Converts the remaining time of a time-limited item to minutes. Returns 0 if the player never had the item, and a
// negative number if the time has run out.
int ToMinutes(double secondsLeft) {
    constexpr double farInThePast = -1e9;   // the end of an item that the player never had is in 1970
    const bool wasNeverOwned = secondsLeft < farInThePast;
    return wasNeverOwned ? 0 : static_cast<int>(std::ceil(secondsLeft / 60));
}

// Returns how much of a good the player has: a number, or minutes for goods that last for a limited time.
int CountGood(UserConsumables& goods, GoodType type) {
    if (UserConsumables::IsUnlimitedTimeType(type)) return ToMinutes(goods.GetUnlimitedTimeLeft(type));
    if (type == GoodType::ExtraHeart) return goods.HasFirstAdditionalHeart();   // only sold once
    const auto* setting = goods.GetGoodSetting(type);
    return setting ? setting->GetValue() : 0;
}

// Adds how much the player has of each kind of goods, such as gold and power-ups, and how much gold that is worth.
void AddGoods(Items& items, const GameConfigurationWrapper& configuration, UserConsumables& goods) {
    for (auto& [type, key] : GetGoods()) {
        const int amount = CountGood(goods, type);
        const int goldValue = type == GoodType::Gold ? amount : configuration.GetGoldValue(type, amount);
        items.push_back({.key = key, .amount = amount, .goldValue = goldValue});
    }
}

// Players collect pieces ("stones") until they have a whole tile set, which changes how the tiles look. Adds how many pieces they
// have of each tile set.
void AddTileSetPieces(Items& items, UserProgress& progress) {
    for (const auto [name, tileSet] : progress.GetTileSets()) {
        items.push_back({.key = "tilesetStones" + name, .amount = tileSet.GetCount(), .goldValue = 0});
    }
}

// Adds the tile sets that the player owns. A tile set changes how the tiles look.
void AddTileSets(Items& items, UserProgress& progress) {
    for (const auto [name, tileSet] : progress.GetTileSets()) {
        if (tileSet.GetOwned()) items.push_back({.key = "tileset" + name, .amount = 1, .goldValue = 0});
    }
}

// Adds how many the player has collected of each souvenir of a city ("world").
void AddSouvenirs(Items& items, const GameConfigurationWrapper& configuration, WorldSetting& world) {
    for (CollectableSetting& souvenir : world.GetCollection().GetCollectables()) {
        items.push_back({.key = fmt::format("collectable{}_{}", world.GetWorldId(), souvenir.GetIndex()),
                         .amount = souvenir.GetAmount(),
                         .goldValue = configuration.pricePerSouvenir});   // of a single one, even if the player has more
    }
}

// Analytics gets a list of everything that the player owns (`items`). Adds the pictures or frames that they have bought for their
// profile, with keys such as "picture3". `name` is "picture" or "frame", and `ids` are the numbers.
void AddProfileItems(Items& items, const GameConfigurationWrapper& configuration, const std::vector<int>& ids,
                     ProfileSelectionContentType type, const char* name) {
    for (const int id : ids) {
        int price = 0;
        for (const ProfileSelectionData& entry : configuration.profileSelectionData) {
            if (entry.contentType != type || entry.contentValue != id) continue;
            price = entry.goldPrice;
            break;
        }
        items.push_back({.key = name + std::to_string(id), .amount = 1, .goldValue = price});
    }
}

// Describes a good for the publisher's analytics service ("collector"): gold is a currency, some goods are kept, and all others are
// used up.
Resource MakeResource(const std::string& key) {
    constexpr std::string_view lastingGoods[] = {"picture", "frame", "tileset", "collectable", "extraHeart"};
    const bool isLasting = std::ranges::any_of(lastingGoods, [&](std::string_view name) { return key.starts_with(name); });
    return {.resourceId = key,
            .resourceClass = key == "gold" ? ResourceClass::HardCurrency
                             : isLasting   ? ResourceClass::Durable
                                           : ResourceClass::Consumable,
            .usage = ResourceUsageType::Deferrable,   // the player can keep it, and use it later
            .resourceMetadata = std::vector<std::string>()};
}

// Returns an amount from the record, such as "goldCredit", or 0 if it isn't there.
int GetNumber(const AnalyticsItemReceivedData& record, const std::string& key) {
    const AnalyticsValue* value = record.GetDataDict().Find("itemReceived." + key);
    return value ? value->Get<int>().value_or(0) : 0;
}

}  // namespace

// Returns everything that the player owns, for analytics: how much they have of it, and how much gold that is worth. Callers can
// choose a part of this with `itemTypes`, which combines flags.
Items VantorAnalyticsHelper::GetAllItemAnalyticsData(int itemTypes) {
    UserDataBehaviour& userData = GetPlayer();
    const GameConfigurationWrapper& configuration = GetConfiguration();
    UserProgress& progress = userData.GetProgress();
    Items items;
    if (itemTypes & GoodItems) AddGoods(items, configuration, userData.GetConsumables());
    if (itemTypes & Pictures) {   // for the player's profile
        AddProfileItems(items, configuration, progress.GetBoughtPictures(), ProfileSelectionContentType::Picture, "picture");
    }
    if (itemTypes & Frames) {   // around these pictures
        AddProfileItems(items, configuration, progress.GetBoughtFrames(), ProfileSelectionContentType::Frame, "frame");
    }
    if (itemTypes & TilesetStones) AddTileSetPieces(items, progress);
    if (itemTypes & Tilesets) AddTileSets(items, progress);
    if (itemTypes & Collectables) AddSouvenirs(items, configuration, progress.GetCurrentWorld());
    const int savedGold = userData.GetConsumables().GetPiggyBankGold();
    if (itemTypes & PiggyBank) items.push_back({.key = "piggyBankGold", .amount = savedGold, .goldValue = savedGold});
    return items;
}

GameBalances VantorAnalyticsHelper::GetGameBalances() {
    GameBalances balances{.balanceUUID = UUID::Create()};
    for (auto& item : GetAllItemAnalyticsData()) balances.allBalances.push_back({MakeResource(item.key), item.amount});
    return balances;
}

// Returns which goods the player got ("credits") or spent ("debits"), and how many they have now.
std::vector<BalanceChange> VantorAnalyticsHelper::GetBalanceChanges(const AnalyticsItemReceivedData& record) {
    std::vector<BalanceChange> changes;
    for (auto& item : GetAllItemAnalyticsData()) {
        const int debits = GetNumber(record, item.key + "Debit"), credits = GetNumber(record, item.key + "Credit");
        if (debits != 0 || credits != 0) changes.push_back({MakeResource(item.key), debits, credits, item.amount});
    }
    return changes;
}

// Returns the value in gold of the goods that the player got or spent, with names such as "heartCreditValue".
std::vector<std::pair<std::string, int>> VantorAnalyticsHelper::GetValueChanges(const AnalyticsItemReceivedData& record) {
    std::vector<std::pair<std::string, int>> changes;
    for (auto& item : GetAllItemAnalyticsData()) {
        for (const char* side : {"DebitValue", "CreditValue"}) {
            const int value = GetNumber(record, item.key + side);
            if (value != 0) changes.emplace_back(item.key + side, value);
        }
    }
    return changes;
}

ConnectionType VantorAnalyticsHelper::GetConnectionType() {
    const auto checker = DataFramework::Find<NetworkReachabilityChecker>();
    switch (checker ? checker->GetLastState() : Engine::NetworkReachability::NotReachable) {
        case Engine::NetworkReachability::ReachableViaCarrierDataNetwork: return ConnectionType::Mobile;
        case Engine::NetworkReachability::ReachableViaLocalAreaNetwork: return ConnectionType::Local;
        default: return ConnectionType::Offline;
    }
}

CurrencyType VantorAnalyticsHelper::GetCurrencyType(const std::string& code) {
    return Engine::FromName<CurrencyType>(code).value_or(CurrencyType::Unknown);
}

Zuzivaz::SpecialType VantorAnalyticsHelper::GetSpecialTypeFromString(const std::string& type) {
    const auto special = Engine::FromName<Zuzivaz::SpecialType>(type);
    if (!special) Engine::Log::Error("Incompatible SpecialType: {}", type);
    return special.value_or(Zuzivaz::SpecialType::None);
}

std::string VantorAnalyticsHelper::GetApplicationCd() {
    using enum Vantor::CommonSdk::AnalyticsMarket;
    const auto market = DataFramework::GetMarket();
    return market == Google ? "3119" : market == Apple ? "3120" : market == Amazon ? "3121" : "";
}

}  // namespace Corvex::AnalyticsDataDispatching
