#pragma once

#include <algorithm>
#include <string>

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// An A/B test. In some cities, players in the test group get different levels. These levels belong to another city, which has the
// same name with a suffix.
struct ShortLevelABTestSetting : EventSettingOf<ShortLevelABTest> {
    explicit ShortLevelABTestSetting(UserProgress& progress)
        : EventSettingOf(progress, "ShortLevelABTest") {}

    // Returns the name of the city whose levels this player gets. For the test group, that can be a city with a suffix in its name.
    std::string GetSelectedCityName(const std::string& originalCityName) const {
        const ShortLevelABTest* test = IsConfigurableActive() ? GetCurrentConfig() : nullptr;
        if (!test || test->additionalCityName.empty()) return originalCityName;
        const bool isTested = std::ranges::find(test->cityNames, originalCityName) != test->cityNames.end();
        return isTested ? originalCityName + "_" + test->additionalCityName : originalCityName;
    }
};

}  // namespace Corvex
