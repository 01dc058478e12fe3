#pragma once

#include <algorithm>
#include <string>

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// Some players get other levels in some cities: those of a city whose name has an addition.
struct ShortLevelABTestSetting : EventSetting {
    explicit ShortLevelABTestSetting(UserProgress& progress)
        : EventSetting(progress, "ShortLevelABTest", CorvexEvent::EventTypes::ShortLevelABTestEvent) {}

    const ShortLevelABTest* GetCurrentConfig() const { return dynamic_cast<const ShortLevelABTest*>(GetRecord()); }
    std::string GetSelectedCityName(const std::string& originalCityName) const {
        const ShortLevelABTest* test = IsConfigurableActive() ? GetCurrentConfig() : nullptr;
        if (!test || test->additionalCityName.empty()) return originalCityName;
        const bool isTested = std::ranges::find(test->cityNames, originalCityName) != test->cityNames.end();
        return isTested ? originalCityName + "_" + test->additionalCityName : originalCityName;
    }
};

}  // namespace Corvex
