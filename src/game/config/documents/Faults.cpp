#include "game/config/documents/Faults.h"

#include <algorithm>
#include <set>

#include <fmt/format.h>

#include "engine/core/Clock.h"
#include "game/config/GameConfigurationData.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/words/StandardCity.h"

namespace Corvex {
namespace {

using City = ContentContainer::City;
using Faults = std::vector<Fault>;

void CheckRange(const std::string& row, std::int64_t value, std::int64_t min, std::int64_t max, Faults& faults) {
    if (min <= value && value <= max) return;
    faults.push_back({row, fmt::format("must be between {} and {}, not {}", min, max, value)});
}

// Checks the gates of a city. A gate comes after one of the levels (`levelNumber`). The player can only go on when they have found
// all souvenirs that the gate needs. The last gate leads to the next city. `row` tells where the gates are in the configuration.
void CheckGates(const City& city, const std::string& row, Faults& faults) {
    constexpr int maxSouvenirs = 300;   // for each gate
    if (city.gates.empty()) faults.push_back({row, city.cityName + " has no gate, so the next city can't be unlocked"});
    if (city.GetGateCount() > StandardCity::gates) {
        faults.push_back(
            {row, fmt::format("{} has {} gates, maximum: {}", city.cityName, city.GetGateCount(), StandardCity::gates)});
    }
    int previousGateLevel = 0;   // the number of the last level before the previous gate
    for (int i = 0; i < city.GetGateCount(); ++i) {
        const City::Gate& gate = city.gates[i];
        const std::string gateRow = fmt::format("{}.{}", row, i);
        const bool hasLevelsLeft = previousGateLevel < city.levelCount;
        if (hasLevelsLeft) {
            CheckRange(gateRow + ".levelNumber", gate.levelNumber, previousGateLevel + 1, city.levelCount, faults);
        } else {
            faults.push_back({gateRow, "there are no levels between the previous gate and this one"});
        }
        CheckRange(gateRow + ".usedCollectablesAmount", gate.usedCollectablesAmount, 0, maxSouvenirs, faults);
        previousGateLevel = gate.levelNumber;
    }
}

// Data about cities and levels is saved in lists, which are as long as the highest index. A huge index would use up the memory.
void CheckSize(const City& city, const std::string& row, Faults& faults) {
    CheckRange(row + ".cityId", city.cityId, 0, StandardCity::maxCities - 1, faults);
    // Only check the upper limit here, because CheckCities() reports cities without levels.
    CheckRange(row + ".levelCount", std::max(city.levelCount, 0), 0, StandardCity::maxLevels, faults);
}

// Checks a list of cities. `list` is the name of the list in the document, so that the report can say where the mistake is.
void CheckCities(const std::vector<City>& cities, const char* list, Faults& faults) {
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    for (std::size_t i = 0; i < cities.size(); ++i) {
        const City& city = cities[i];
        CheckSize(city, fmt::format("{}.{}", list, i), faults);
        if (city.levelCount >= 1) {
            CheckGates(city, fmt::format("{}.{}.gates", list, i), faults);
        } else if (city.releaseTimestamp <= now) {   // cities without levels are fine before their release
            faults.push_back({fmt::format("{}.{}", list, i),
                              fmt::format("the city {} '{}' has no levels", city.cityId, city.cityName)});
        }
    }
}

// With a negative price, players would get gold for each purchase.
void CheckPrices(const GameConfigurationData& document, Faults& faults) {
    const auto check = [&](const std::string& row, std::initializer_list<int> prices) {
        if (std::min(prices) < 0) faults.push_back({row, fmt::format("the price must not be negative: {}", std::min(prices))});
    };
    for (std::size_t i = 0; i < document.products.size(); ++i) {
        const Price& price = document.products[i].price;
        check(fmt::format("products.{}.price", i), {price.gold, price.shells});
    }
    // The offers to continue a level without moves (OOM: out of moves) have their own prices.
    for (std::size_t i = 0; i < document.oomWithExtraBooster.size(); ++i) {
        for (const auto& step : document.oomWithExtraBooster[i].settings) {
            check(fmt::format("oomWithExtraBooster.{}.settings", i), {step.overridePrice});
        }
    }
    check("ui.club", {document.ui.club.createClubCosts, document.ui.club.updateClubCosts});
}

// The player pays for a spin of the golden wheel of fortune, which multiplies a prize that they have won. Reports each part of the
// wheel that would multiply the prize by 0. `eventIndex` tells where the wheel is in the configuration.
void CheckMultipliers(const LuckyWheel& goldenWheel, std::size_t eventIndex, Faults& faults) {
    for (std::size_t i = 0; i < goldenWheel.rewards.size(); ++i) {
        if (goldenWheel.rewards[i].multiplier > 0) continue;
        faults.push_back({fmt::format("events.{}.rewards.{}", eventIndex, i),
                          "prizes of a golden wheel need a multiplier greater than 0"});
    }
}

// Checks the wheels of fortune among the game's events. After the daily wheel, the player can pay to spin a golden wheel, which
// multiplies their prize. It must not multiply the prize by 0.
void CheckGoldenWheels(const std::vector<Engine::Json>& events, Faults& faults) {
    std::vector<std::shared_ptr<const LuckyWheel>> wheels(events.size());   // null for all other events
    std::set<int> goldenWheelIds;
    for (std::size_t i = 0; i < events.size(); ++i) {
        if (CorvexEvent::FindType(events[i]) != &Engine::GetJsonType<LuckyWheel>()) continue;
        wheels[i] = std::dynamic_pointer_cast<const LuckyWheel>(CorvexEvent::Read(events[i]));
        const bool hasGoldenWheel = wheels[i] && wheels[i]->goldenMultiplierEnable;
        if (hasGoldenWheel) goldenWheelIds.insert(wheels[i]->superLuckyWheelId);   // the ID of another event in the list
    }
    for (std::size_t i = 0; i < wheels.size(); ++i) {
        if (wheels[i] && goldenWheelIds.contains(wheels[i]->numericId)) CheckMultipliers(*wheels[i], i, faults);
    }
}

// Checks the rules for the player's lives. They need a life to play, and lost lives come back after some time.
void CheckLives(const ConsumablesConfiguration::Heart& heart, Faults& faults) {
    constexpr std::chrono::days maxWait(30);
    constexpr const char* row = "consumablesConfiguration.heart.respawnDuration.time";   // the time until a life comes back
    CheckRange("consumablesConfiguration.heart.maxCount", heart.maxCount, 1, 1000, faults);
    // A time of 00:00:00 means that lives never come back. This is allowed, because it may be intended.
    if (!heart.respawnDuration.IsReadable()) {
        faults.push_back({row, fmt::format("not a duration such as 00:30:00: \"{}\"", heart.respawnDuration.time)});
    } else if (heart.respawnDuration.GetTimeSpan() > maxWait) {
        faults.push_back({row, fmt::format("must not be longer than {} days: {}", maxWait.count(), heart.respawnDuration.time)});
    }
}

}  // namespace

// Checks a new configuration from the server before the game uses it. It contains the cities, prices and events. Only looks for
// mistakes that would stop the players' progress, or take their money or gold for nothing. If there are any, the game keeps its
// previous configuration.
std::vector<Fault> FindFaults(const GameConfigurationData& document) {
    Faults faults;
    // Much of the configuration is only for certain players. The segmentation rules in `core` say for which ones.
    if (!document.core) faults.push_back({"core", "missing; without it, no player fits a segmentation rule"});
    const auto& content = document.contentContainer;
    if (!content || content->cities.empty()) {
        faults.push_back({"contentContainer.cities", "there are no cities"});
    } else {
        CheckCities(content->cities, "contentContainer.cities", faults);
        CheckCities(content->shortCities, "contentContainer.shortCities", faults);   // for an A/B test
    }
    CheckCities(document.cityOverrider, "cityOverrider", faults);   // other versions of cities, for certain players
    CheckLives(document.consumablesConfiguration.heart, faults);
    CheckPrices(document, faults);
    CheckGoldenWheels(document.events, faults);
    return faults;
}

}  // namespace Corvex
