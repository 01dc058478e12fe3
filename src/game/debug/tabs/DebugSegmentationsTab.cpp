#include <algorithm>
#include <ranges>

#include "engine/core/Clock.h"
#include "engine/core/JsonRecord.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/debug/DebugListTab.h"
#include "game/debug/ReadNumber.h"
#include "game/debug/TypedDays.h"
#include "game/debug/tabs/DebugSegmentationInfo.h"
#include "game/events/BattlePassManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using namespace std::chrono;
using Engine::Json;

namespace {

// What is saved about the player for segmentation rules. These rules decide who gets an event or offer.
using Facts = SegmentationSetting;

Facts& GetFacts() { return GetPlayer().GetSettings().GetSegmentation(); }

// Some facts have no setter. So this function changes them in the saved JSON.
void Save(const char* name, Json value) {
    Json saved = GetFacts().GetJsonData();
    saved[name] = std::move(value);
    GetFacts().SetFromJsonData(saved);
}
template <class T>
void SaveList(const char* name, const std::vector<T>& list) { Save(name, Engine::ToJson(list).dump()); }

std::int64_t GetMillisecondsAgo(double days) {
    return Engine::Clock::GetUnixMilliseconds() - static_cast<std::int64_t>(days * 86'400'000);
}
sys_days GetToday() { return floor<days>(Engine::Clock::GetUtc()); }

// Makes a row of the debug menu for a fact about the player that is a number, for example how much they have paid. Testers can
// change it. `get` reads the fact, and `savedName` is its key in the player's saved data.
DebugFact MakeNumber(const char* name, const char* savedName, int (Facts::*get)() const) {
    return {.name = name, .typeLabel = "int", .read = [get] { return std::to_string((GetFacts().*get)()); },
            .set = [savedName](const std::string& typed) {
                if (const auto number = ReadAmount(typed)) Save(savedName, *number);
            },
            .reset = [savedName] { Save(savedName, 0); }};
}

// Makes a row of the debug menu for a fact about the player that is a text, for example what they have bought last. Testers can
// change it. `get` reads the fact, and `savedName` is its key in the player's saved data.
DebugFact MakeText(const char* name, const char* savedName, const std::string& (Facts::*get)() const) {
    return {.name = name,
            .typeLabel = "string",
            .read = [get] { return (GetFacts().*get)(); },
            .set = [savedName](const std::string& typed) { Save(savedName, typed); },
            .reset = [savedName] { Save(savedName, ""); }};
}

// Makes a row of the debug menu for a fact about the player that is a number of days, for example since their last purchase. The
// game saves the date from which it counts the days.
DebugFact MakeDays(const char* name, double (Facts::*get)() const, void (*save)(std::int64_t since)) {
    return {.name = name, .typeLabel = "double", .read = [get] { return fmt::format("{:.3f}", (GetFacts().*get)()); },
            .set = [save](const std::string& typed) {
                constexpr double maxDays = 100'000;   // much larger numbers don't result in a date that can be saved
                const auto days = ReadNumber<double>(typed);
                if (days && std::abs(*days) < maxDays) save(GetMillisecondsAgo(*days));
            },
            .reset = [save] { save(GetMillisecondsAgo(0)); }};
}

// Makes a row of the debug menu for a list of IDs, for example of the bundles that the player has bought. Testers can add and
// remove IDs. `get` reads the list, and `savedName` is its key in the player's saved data.
DebugFact MakeIdList(const char* name, const char* savedName, const Facts::Texts& (Facts::*get)() const) {
    const auto addTypedIds = [=](const std::string& typed) {
        Facts::Texts ids = (GetFacts().*get)();
        for (const std::string_view id : SplitTyped(typed)) ids.emplace_back(id);
        SaveList(savedName, ids);
    };
    const auto removeId = [=](std::ptrdiff_t index) {
        Facts::Texts ids = (GetFacts().*get)();
        ids.erase(ids.begin() + index);
        SaveList(savedName, ids);
    };
    const auto listEntries = [=] {
        std::vector<DebugFact::Entry> entries;
        for (const std::string& id : (GetFacts().*get)()) {
            entries.push_back({.text = id, .remove = [removeId, index = std::ssize(entries)] { removeId(index); }});
        }
        return entries;
    };
    return {.name = name,
            .typeLabel = "List<string>",
            .set = addTypedIds,   // for a list, `set` adds entries
            .reset = [=] { SaveList(savedName, Facts::Texts()); },
            .getEntries = listEntries};
}

std::string ToText(int value) { return std::to_string(value); }
std::string ToText(double value) { return fmt::format("{:.6}", value); }
std::string ToText(bool value) { return value ? "True" : "False"; }

template <class Read>
DebugFact MakeReadOnly(const char* name, const char* type, Read read) {
    return {.name = name, .typeLabel = type, .read = [read] { return ToText(read()); }};
}

constexpr const char* wonLevelsKey = "LevelsWonLastDays";

// Reads how many levels the player has won on each day. The saved days are Unix times in milliseconds.
WonLevels GetWonLevels() {
    WonLevels won;
    const Json saved = GetFacts().GetJsonData();
    if (!saved.contains(wonLevelsKey)) return won;
    for (const auto& [day, count] : saved[wonLevelsKey].items()) {
        if (const auto midnight = ReadNumber<std::int64_t>(day)) {
            won[sys_time<milliseconds>(milliseconds(*midnight))] = count.get<int>();
        }
    }
    return won;
}
void SaveWonLevels(const WonLevels& won) {
    Json saved = Json::object();
    for (const auto& [day, count] : won) saved[std::to_string(day.time_since_epoch().count())] = count;
    Save(wonLevelsKey, saved);
}

// Lists on which days the player won how many levels. Testers can remove days.
std::vector<DebugFact::Entry> ListWonLevels() {
    std::vector<DebugFact::Entry> entries;
    const WonLevels won = GetWonLevels();
    for (const auto& [day, count] : std::views::reverse(won)) {   // the newest day first
        const year_month_day date = floor<days>(day);
        const std::string text = fmt::format("{:02}-{:02}-{}: {}", static_cast<unsigned>(date.day()),
                                             static_cast<unsigned>(date.month()), static_cast<int>(date.year()), count);
        const auto remove = [removedDay = day] {
            WonLevels remaining = GetWonLevels();
            remaining.erase(removedDay);
            SaveWonLevels(remaining);
        };
        entries.push_back({.text = text, .remove = remove});
    }
    return entries;
}

// Called when a tester has typed how many levels the player has won on a day. The tester can also leave the day empty, and type
// numbers for the days before the oldest saved day. For example, if that is 5 May, "3, 0" means 3 levels on 4 May, 0 on 3 May.
void AddWonLevels(const std::string& day, const std::string& counts) {
    WonLevels won = GetWonLevels();   // a map from days to numbers, so it begins with the oldest day
    std::optional<sys_days> oldestSavedDay;
    if (!won.empty()) oldestSavedDay = floor<days>(won.begin()->first);
    const WonLevels typed = ReadWonLevels(day, counts, GetToday(), oldestSavedDay);
    for (const auto& [typedDay, count] : typed) won[typedDay] = count;
    SaveWonLevels(won);
}

// Makes the row that shows how many levels the player has won on each day. Testers can change these numbers.
DebugFact MakeWonLevels() {
    return {.name = wonLevelsKey,
            .typeLabel = "Dictionary<long, int>",   // only a text for testers: days and their numbers of levels
            .reset = [] { SaveWonLevels({}); },
            .getEntries = ListWonLevels,
            .setByKey = AddWonLevels};
}

// The game saves the player's latest purchases, each with its date and its price in dollars ("tier").
constexpr const char* purchasesKey = "LastTiers";

std::vector<TierInfo> GetPurchasesNewestFirst() {
    std::vector<TierInfo> purchases = GetFacts().GetLastTiers();
    std::ranges::stable_sort(purchases, std::greater(), &TierInfo::timestamp);
    return purchases;
}

// Testers can type a list of prices, such as "5, 10", as if the player had bought something for each of them. The list of purchases
// shows the newest one first. So each price gets an earlier date than the one before it, and they stay in the typed order.
void AddTypedPurchases(const std::string& typedPrices) {
    std::vector<TierInfo> purchases = GetFacts().GetLastTiers();
    for (const std::string_view typedPrice : SplitTyped(typedPrices)) {
        const auto price = ReadAmount(typedPrice);
        if (!price) continue;
        const std::size_t daysAgo = purchases.size() + 1;   // one more for each price, because the list grows
        const milliseconds day = (GetToday() - days(daysAgo)).time_since_epoch();
        purchases.push_back({*price, day.count(), /*bundleId=*/"test", /*productId=*/"test"});
    }
    SaveList(purchasesKey, purchases);
}

// Lists the prices of the player's latest purchases. Testers can remove purchases.
std::vector<DebugFact::Entry> ListPurchases() {
    std::vector<DebugFact::Entry> entries;
    for (const TierInfo& purchase : GetPurchasesNewestFirst()) {
        const auto remove = [index = std::ssize(entries)] {
            auto purchases = GetPurchasesNewestFirst();
            purchases.erase(purchases.begin() + index);
            SaveList(purchasesKey, purchases);
        };
        entries.push_back({.text = std::to_string(purchase.tier), .remove = remove});
    }
    return entries;
}

// Makes the row of the debug menu that lists the player's latest purchases with their prices ("tiers"). Some offers are only for
// players who have paid a certain price. With this row, testers can get these offers without paying.
DebugFact MakeLastTiers() {
    return {.name = purchasesKey,
            .typeLabel = "List<TierInfo>",   // only a text for testers
            .set = AddTypedPurchases,        // for a list, `set` adds entries
            .reset = [] { SaveList<TierInfo>(purchasesKey, {}); },
            .getEntries = ListPurchases};
}

// The configuration contains the highest price that the player has ever paid, their "dynamic tier". The game offers them products
// with similar prices. Makes a row with which testers can change this price, until the game loads its next configuration.
DebugFact MakeDynamicTier() {
    static const auto getTier = []() -> int& { return GetConfiguration().ui.shopPopup.tier; };
    return {.name = "DynamicTier", .typeLabel = "int", .read = [] { return std::to_string(getTier()); },
            .set = [](const std::string& typed) { getTier() = ReadAmount(typed).value_or(getTier()); },
            .reset = [] { getTier() = 0; }};
}

// Some events and offers are only for certain players, for example for those who have bought something. This function returns the
// facts about the player that decide this, for a list in which testers can see and change them. A tier is the price of a purchase
// in dollars, rounded up. A "piggy" is the piggy bank, which collects gold that the player can buy.
std::vector<DebugFact> MakeFacts() {
    const auto wonSince = [](const char* name, int days) {
        return MakeReadOnly(name, "int", [days] { return GetFacts().GetLevelsWonInLastDays(days); });
    };
    const auto average = [](const char* name, int count) {
        return MakeReadOnly(name, "double", [count] { return GetFacts().GetAverageTier(count); });
    };
    return {
        MakeNumber("TotalTier", "totalTier", &Facts::GetTotalTier),
        MakeNumber("MaxTier", "maxTier", &Facts::GetMaxTier),
        MakeNumber("LastTier", "lastTier", &Facts::GetLastTier),
        MakeDynamicTier(),   // the highest tier so far, from the configuration
        MakeDays("DaysSinceAccountCreation", &Facts::GetDaysSinceAccountCreation,
                 [](std::int64_t since) { GetFacts().ForceSetAccountCreationTimestamp(since); }),
        // The gold in offers is multiplied by this factor. It rises if the player hasn't bought anything for some days.
        MakeReadOnly("GoldFactor", "double", [] { return GetPlayer().GetSettings().CalculateGoldFactor(); }),
        MakeDays("DaysSinceLastPurchase", &Facts::GetDaysSinceLastPurchase,
                 [](std::int64_t since) { Save("lastPurchaseTimestamp", since); }),
        MakeNumber("TotalPaymentCount", "totalPaymentCount", &Facts::GetTotalPaymentCount),
        MakeText("LastBoughtBundleId", "lastBoughtBundleId", &Facts::GetLastBoughtBundleId),
        MakeIdList("BoughtBundleId", "boughtBundleId", &Facts::GetBoughtBundleId),
        MakeText("LastBoughtPiggyId", "lastBoughtPiggyId", &Facts::GetLastBoughtPiggyId),
        MakeText("LastBoughtPiggyBundleId", "lastBoughtPiggyBundleId", &Facts::GetLastBoughtPiggyBundleId),
        // The saved key really is "…Biggy".
        MakeNumber("FillsSinceLastPurchasePiggy", "fillsSinceLastBoughtBiggy", &Facts::GetFillsSinceLastPurchasePiggy),
        MakeIdList("BoughtPiggyBundleId", "boughtPiggyBundleId", &Facts::GetBoughtPiggyBundleId),
        wonSince("LevelsLast1d", 1), wonSince("LevelsLast3d", 3), wonSince("LevelsLast7d", 7),
        MakeWonLevels(),
        average("AvgTier3", 3), average("AvgTier5", 5), average("AvgTier10", 10),
        MakeLastTiers(),
        MakeReadOnly("BattlePassProgressLevel", "int", [] { return DataFramework::Get<BattlePassManager>()->GetCurrentLevel(); }),
        MakeReadOnly("BattlePassHasGoldenTicket", "boolean", [] {
            return GetPlayer().GetConsumables().GetGoodSetting(GoodType::BattlePassTicket)->GetValue() > 0;
        }),
    };
}

}  // namespace

// Changes facts about the player, so that testers get into a segment without playing or paying.
class DebugSegmentationsTab : public DebugListTab {
public:
    // Resets all facts that testers can change.
    void Reset() {
        for (const DebugFact& fact : MakeFacts()) {
            if (fact.reset) fact.reset();
        }
        Refresh();
    }

    void Describe(Engine::Fields& fields) override {
        DebugListTab::Describe(fields);
        fields.AddMethod("Reset", &DebugSegmentationsTab::Reset);
    }

protected:
    void AddRows() override {
        for (DebugFact& fact : MakeFacts()) Add<DebugSegmentationInfo>().SetData(std::move(fact));
    }
};
REGISTER_COMPONENT(DebugSegmentationsTab)

}  // namespace Corvex
