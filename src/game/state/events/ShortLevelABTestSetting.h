#pragma once

#include <string>

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// Its rules are still to come: it is saved, and does nothing.
struct ShortLevelABTestSetting : EventSetting {
    explicit ShortLevelABTestSetting(UserProgress& progress)
        : EventSetting(progress, "ShortLevelABTest", CorvexEvent::EventTypes::ShortLevelABTestEvent) {}
    std::string GetSelectedCityName(const std::string& originalCityName) const { return originalCityName; }
};

}  // namespace Corvex
