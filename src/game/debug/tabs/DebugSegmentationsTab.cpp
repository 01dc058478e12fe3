#include <algorithm>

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

DebugFact MakeNumber(const char* name, const char* savedName, int (Facts::*get)() const) {
    return {.name = name, .type = "int", .read = [get] { return std::to_string((GetFacts().*get)()); },
            .set = [savedName](const std::string& typed) {
                if (const auto number = ReadAmount(typed)) Save(savedName, *number);
            },
            .reset = [savedName] { Save(savedName, 0); }};
}

DebugFact MakeText(const char* name, const char* savedName, const std::string& (Facts::*get)() const) {
    return {.name = name,
            .type = "string",
            .read = [get] { return (GetFacts().*get)(); },
            .set = [savedName](const std::string& typed) { Save(savedName, typed); },
            .reset = [savedName] { Save(savedName, ""); }};
}

DebugFact MakeDays(const char* name, double (Facts::*get)() const, void (*save)(std::int64_t since)) {
    return {.name = name, .type = "double", .read = [get] { return fmt::format("{:.3f}", (GetFacts().*get)()); },
            .set = [save](const std::string& typed) {
                const auto days = ReadNumber<double>(typed);
                if (days && std::abs(*days) < 100'000) save(GetMillisecondsAgo(*days));
            },
            .reset = [save] { save(GetMillisecondsAgo(0)); }};
}

DebugFact MakeTexts(const char* name, const char* savedName, const Facts::Texts& (Facts::*get)() const) {
    const auto change = [=](const auto& change) {
        Facts::Texts texts = (GetFacts().*get)();
        change(texts);
        SaveList(savedName, texts);
    };
    return {.name = name, .type = "List<string>",
            .set = [=](const std::string& typed) {
                for (const std::string_view id : SplitTyped(typed)) change([id](auto& texts) { texts.emplace_back(id); });
            },
            .reset = [=] { change([](auto& texts) { texts.clear(); }); },
            .getEntries = [=] {
                std::vector<DebugFact::Entry> entries;
                for (const std::string& text : (GetFacts().*get)()) {
                    entries.push_back({text, [change, place = std::ssize(entries)] {
                        change([place](auto& texts) { texts.erase(texts.begin() + place); });
                    }});
                }
                return entries;
            }};
}

std::string ToText(int value) { return std::to_string(value); }
std::string ToText(double value) { return fmt::format("{:.6}", value); }
std::string ToText(bool value) { return value ? "True" : "False"; }

template <class Read>
DebugFact MakeReadOnly(const char* name, const char* type, Read read) {
    return {.name = name, .type = type, .read = [read] { return ToText(read()); }};
}

// The number of won levels per day, the newest day first.
constexpr const char* wonLevels = "LevelsWonLastDays";

WonLevels GetWonLevels() {
    WonLevels won;
    const Json saved = GetFacts().GetJsonData();
    if (!saved.contains(wonLevels)) return won;
    for (const auto& [day, count] : saved[wonLevels].items()) {
        if (const auto midnight = ReadNumber<std::int64_t>(day)) {
            won[sys_time<milliseconds>(milliseconds(*midnight))] = count.get<int>();
        }
    }
    return won;
}
void SaveWonLevels(const WonLevels& won) {
    Json saved = Json::object();
    for (const auto& [day, count] : won) saved[std::to_string(day.time_since_epoch().count())] = count;
    Save(wonLevels, saved);
}

DebugFact MakeWonLevels() {
    return {.name = wonLevels, .type = "Dictionary<long, int>",
            .reset = [] { SaveWonLevels({}); },
            .getEntries = [] {
                std::vector<DebugFact::Entry> entries;
                const WonLevels won = GetWonLevels();
                for (auto each = won.rbegin(); each != won.rend(); ++each) {
                    const year_month_day date = floor<days>(each->first);
                    entries.push_back(
                        {fmt::format("{:02}-{:02}-{}: {}", static_cast<unsigned>(date.day()),
                                     static_cast<unsigned>(date.month()), static_cast<int>(date.year()), each->second),
                         [day = each->first] {
                             WonLevels left = GetWonLevels();
                             left.erase(day);
                             SaveWonLevels(left);
                         }});
                }
                return entries;
            },
            .setByKey = [](const std::string& day, const std::string& counts) {
                WonLevels won = GetWonLevels();
                const auto oldest = won.empty() ? std::nullopt : std::optional(floor<days>(won.begin()->first));
                for (const auto& [typedDay, count] : ReadWonLevels(day, counts, GetToday(), oldest)) won[typedDay] = count;
                SaveWonLevels(won);
            }};
}

// Adds test purchases. Each is one day older than the previous one.
DebugFact MakeLastTiers() {
    static constexpr const char* savedName = "LastTiers";
    const auto getNewestFirst = [] {
        std::vector<TierInfo> tiers = GetFacts().GetLastTiers();
        std::ranges::stable_sort(tiers, std::greater(), &TierInfo::timestamp);
        return tiers;
    };
    return {.name = savedName, .type = "List<TierInfo>",
            .set = [](const std::string& typed) {
                std::vector<TierInfo> tiers = GetFacts().GetLastTiers();
                for (const std::string_view piece : SplitTyped(typed)) {
                    const auto tier = ReadAmount(piece);
                    const milliseconds day = (GetToday() - days(tiers.size() + 1)).time_since_epoch();
                    if (tier) tiers.push_back({*tier, day.count(), "test", "test"});
                }
                SaveList(savedName, tiers);
            },
            .reset = [] { SaveList<TierInfo>(savedName, {}); },
            .getEntries = [=] {
                std::vector<DebugFact::Entry> entries;
                for (const TierInfo& tier : getNewestFirst()) {
                    entries.push_back({std::to_string(tier.tier), [getNewestFirst, place = std::ssize(entries)] {
                        auto tiers = getNewestFirst();
                        tiers.erase(tiers.begin() + place);
                        SaveList(savedName, tiers);
                    }});
                }
                return entries;
            }};
}

DebugFact MakeDynamicTier() {
    static const auto get = []() -> int& { return GetConfiguration().ui.shopPopup.tier; };
    return {.name = "DynamicTier", .type = "int", .read = [] { return std::to_string(get()); },
            .set = [](const std::string& typed) { get() = ReadAmount(typed).value_or(get()); }, .reset = [] { get() = 0; }};
}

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
        MakeDynamicTier(),
        MakeDays("DaysSinceAccountCreation", &Facts::GetDaysSinceAccountCreation,
                 [](std::int64_t since) { GetFacts().ForceSetAccountCreationTimestamp(since); }),
        MakeReadOnly("GoldFactor", "double", [] { return GetPlayer().GetSettings().CalculateGoldFactor(); }),
        MakeDays("DaysSinceLastPurchase", &Facts::GetDaysSinceLastPurchase,
                 [](std::int64_t since) { Save("lastPurchaseTimestamp", since); }),
        MakeNumber("TotalPaymentCount", "totalPaymentCount", &Facts::GetTotalPaymentCount),
        MakeText("LastBoughtBundleId", "lastBoughtBundleId", &Facts::GetLastBoughtBundleId),
        MakeTexts("BoughtBundleId", "boughtBundleId", &Facts::GetBoughtBundleId),
        MakeText("LastBoughtPiggyId", "lastBoughtPiggyId", &Facts::GetLastBoughtPiggyId),
        MakeText("LastBoughtPiggyBundleId", "lastBoughtPiggyBundleId", &Facts::GetLastBoughtPiggyBundleId),
        MakeNumber("FillsSinceLastPurchasePiggy", "fillsSinceLastBoughtBiggy", &Facts::GetFillsSinceLastPurchasePiggy),
        MakeTexts("BoughtPiggyBundleId", "boughtPiggyBundleId", &Facts::GetBoughtPiggyBundleId),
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
    void Reset() {
        for (const DebugFact& fact : MakeFacts()) {
            if (fact.reset) fact.reset();
        }
        Refresh();
    }

    void Describe(Engine::Fields& fields) override {
        DebugListTab::Describe(fields);
        fields.Method("Reset", &DebugSegmentationsTab::Reset);
    }

protected:
    void AddRows() override {
        for (DebugFact& fact : MakeFacts()) Add<DebugSegmentationInfo>().SetData(std::move(fact));
    }
};
REGISTER_COMPONENT(DebugSegmentationsTab)

}  // namespace Corvex
