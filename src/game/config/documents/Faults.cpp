#include "game/config/documents/Faults.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/core/Clock.h"
#include "game/config/GameConfigurationData.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/words/UsualCity.h"

namespace Corvex {
namespace {

using City = ContentContainer::City;
using Faults = std::vector<Fault>;

void CheckGates(const City& city, const std::string& row, Faults& faults) {
    constexpr int mostSouvenirs = 300;   // of a gate
    if (city.gates.empty()) faults.push_back({row, city.cityName + " has no gate, and nothing opens the next city"});
    if (city.GetGateCount() > UsualCity::gates) {
        faults.push_back({row, fmt::format("{} has {} gates: {} can be opened", city.cityName, city.GetGateCount(), UsualCity::gates)});
    }
    int levelBefore = 0;
    for (int i = 0; i < city.GetGateCount(); ++i) {
        const City::Gate& gate = city.gates[i];
        const bool isOnHisWay = levelBefore < gate.levelNumber && gate.levelNumber <= city.levelCount;
        const int souvenirs = gate.usedCollectablesAmount;
        levelBefore = gate.levelNumber;
        if (isOnHisWay && 0 <= souvenirs && souvenirs <= mostSouvenirs) continue;
        faults.push_back({fmt::format("{}.{}", row, i), fmt::format("{} has a gate behind level {} of {}, for {} souvenirs",
                                                                    city.cityName, gate.levelNumber, city.levelCount, souvenirs)});
    }
}

// What is saved of cities and levels lies in lists, which are as long as the highest number: millions would fill the memory.
void CheckSize(const City& city, const std::string& row, Faults& faults) {
    const bool isCity = 0 <= city.cityId && city.cityId < UsualCity::mostCities;
    if (isCity && city.levelCount <= UsualCity::mostLevels) return;
    faults.push_back({row, fmt::format("{} is city {} and has {} levels", city.cityName, city.cityId, city.levelCount)});
}

void CheckCities(const std::vector<City>& cities, const char* list, Faults& faults) {
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    for (std::size_t i = 0; i < cities.size(); ++i) {
        const City& city = cities[i];
        CheckSize(city, fmt::format("{}.{}", list, i), faults);
        if (city.levelCount >= 1) {
            CheckGates(city, fmt::format("{}.{}.gates", list, i), faults);
        } else if (city.releaseTimestamp <= now) {   // else it is only announced
            faults.push_back({fmt::format("{}.{}", list, i), fmt::format("the city {} '{}' has no levels", city.cityId, city.cityName)});
        }
    }
}

// Who pays less than nothing is given gold, as often as he likes.
void CheckPrices(const GameConfigurationData& document, Faults& faults) {
    const auto check = [&](const std::string& row, std::initializer_list<int> prices) {
        if (std::min(prices) < 0) faults.push_back({row, fmt::format("a price of {}", std::min(prices))});
    };
    for (std::size_t i = 0; i < document.products.size(); ++i) {
        const Price& price = document.products[i].price;
        check(fmt::format("products.{}.price", i), {price.gold, price.shells});
    }
    for (std::size_t i = 0; i < document.oomWithExtraBooster.size(); ++i) {
        for (const auto& step : document.oomWithExtraBooster[i].settings) {
            check(fmt::format("oomWithExtraBooster.{}.settings", i), {step.overridePrice});
        }
    }
    check("ui.club", {document.ui.club.createClubCosts, document.ui.club.updateClubCosts});
}

// He pays for a golden spin, and its prize times nothing is nothing.
void CheckGoldenWheels(const std::vector<Engine::Json>& events, Faults& faults) {
    std::vector<std::shared_ptr<const LuckyWheel>> wheels(events.size());
    for (std::size_t i = 0; i < events.size(); ++i) {
        if (CorvexEvent::FindType(events[i]) == &Engine::GetJsonType<LuckyWheel>()) {
            wheels[i] = std::dynamic_pointer_cast<const LuckyWheel>(CorvexEvent::Read(events[i]));
        }
    }
    const auto isGolden = [&](const LuckyWheel& golden) {
        return std::ranges::any_of(wheels, [&](const auto& wheel) {
            return wheel && wheel->goldenMultiplierEnable && wheel->superLuckyWheelId == golden.numericId;
        });
    };
    for (std::size_t i = 0; i < wheels.size(); ++i) {
        if (!wheels[i] || !isGolden(*wheels[i])) continue;
        for (std::size_t wedge = 0; wedge < wheels[i]->rewards.size(); ++wedge) {
            if (wheels[i]->rewards[wedge].multiplier > 0) continue;
            faults.push_back({fmt::format("events.{}.rewards.{}", i, wedge), "a golden prize without a multiplier"});
        }
    }
}

// Whoever has lost his last life by then never plays again. "00:00:00" may be meant so.
void CheckLives(const ConsumablesConfiguration::Heart& heart, Faults& faults) {
    if (heart.respawnDuration.IsReadable()) return;
    faults.push_back({"consumablesConfiguration.heart.respawnDuration.time",
                      fmt::format("no length of time, as 00:30:00 is: \"{}\"", heart.respawnDuration.time)});
}

}  // namespace

std::vector<Fault> FindFaults(const GameConfigurationData& document) {
    Faults faults;
    if (!document.core) faults.push_back({"core", "without it nobody fits a rule"});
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
