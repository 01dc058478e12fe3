#include "game/config/documents/Faults.h"

#include <algorithm>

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

// Checks the gates of a city. Each gate must come after a later level than the previous one.
void CheckGates(const City& city, const std::string& row, Faults& faults) {
    constexpr int maxSouvenirs = 300;   // for each gate
    if (city.gates.empty()) faults.push_back({row, city.cityName + " has no gate, so the next city can't be unlocked"});
    if (city.GetGateCount() > StandardCity::gates) {
        faults.push_back(
            {row, fmt::format("{} has {} gates, maximum: {}", city.cityName, city.GetGateCount(), StandardCity::gates)});
    }
    int levelBefore = 0;
    for (int i = 0; i < city.GetGateCount(); ++i) {
        const City::Gate& gate = city.gates[i];
        const std::string gateRow = fmt::format("{}.{}", row, i);
        if (levelBefore < city.levelCount) {
            CheckRange(gateRow + ".levelNumber", gate.levelNumber, levelBefore + 1, city.levelCount, faults);
        } else {
            faults.push_back({gateRow, "there are no levels between the previous gate and this one"});
        }
        CheckRange(gateRow + ".usedCollectablesAmount", gate.usedCollectablesAmount, 0, maxSouvenirs, faults);
        levelBefore = gate.levelNumber;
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

// Players pay for a spin of the golden wheel, so its prize must not be multiplied by 0. The golden wheel is a record of its own,
// whose ID is the `superLuckyWheelId` of a daily wheel.
void CheckGoldenWheels(const std::vector<Engine::Json>& events, Faults& faults) {
    std::vector<std::shared_ptr<const LuckyWheel>> wheels(events.size());   // null for all other events
    for (std::size_t i = 0; i < events.size(); ++i) {
        if (CorvexEvent::FindType(events[i]) == &Engine::GetJsonType<LuckyWheel>()) {
            wheels[i] = std::dynamic_pointer_cast<const LuckyWheel>(CorvexEvent::Read(events[i]));
        }
    }
    const auto isGolden = [&](const LuckyWheel& golden) {
        return std::ranges::any_of(wheels, [&](const auto& dailyWheel) {
            return dailyWheel && dailyWheel->goldenMultiplierEnable && dailyWheel->superLuckyWheelId == golden.numericId;
        });
    };
    for (std::size_t i = 0; i < wheels.size(); ++i) {
        if (!wheels[i] || !isGolden(*wheels[i])) continue;
        for (std::size_t wedge = 0; wedge < wheels[i]->rewards.size(); ++wedge) {
            if (wheels[i]->rewards[wedge].multiplier > 0) continue;
            faults.push_back({fmt::format("events.{}.rewards.{}", i, wedge),
                              "prizes of a golden wheel need a multiplier greater than 0"});
        }
    }
}

// Without lives, nobody can play. If the time until the next life can't be read or is endless, players who have lost all lives
// can't play any more. With "00:00:00", lives never come back either. This is allowed, because it may be intended.
void CheckLives(const ConsumablesConfiguration::Heart& heart, Faults& faults) {
    constexpr std::chrono::days maxWait(30);
    constexpr const char* row = "consumablesConfiguration.heart.respawnDuration.time";
    CheckRange("consumablesConfiguration.heart.maxCount", heart.maxCount, 1, 1000, faults);
    if (!heart.respawnDuration.IsReadable()) {
        faults.push_back({row, fmt::format("not a duration such as 00:30:00: \"{}\"", heart.respawnDuration.time)});
    } else if (heart.respawnDuration.GetTimeSpan() > maxWait) {
        faults.push_back({row, fmt::format("must not be longer than {} days: {}", maxWait.count(), heart.respawnDuration.time)});
    }
}

}  // namespace

// Checks a new configuration before the game uses it. Only looks for mistakes that would stop the players' progress, or take their
// money or gold for nothing. If there are any, the game keeps the previous configuration.
std::vector<Fault> FindFaults(const GameConfigurationData& document) {
    Faults faults;
    if (!document.core) faults.push_back({"core", "missing; without it, no player fits a segmentation rule"});
    const auto& content = document.contentContainer;
    if (!content || content->cities.empty()) {
        faults.push_back({"contentContainer.cities", "there are no cities"});
    } else {
        CheckCities(content->cities, "contentContainer.cities", faults);
        CheckCities(content->shortCities, "contentContainer.shortCities", faults);
    }
    CheckCities(document.cityOverrider, "cityOverrider", faults);
    CheckLives(document.consumablesConfiguration.heart, faults);
    CheckPrices(document, faults);
    CheckGoldenWheels(document.events, faults);
    return faults;
}

}  // namespace Corvex
