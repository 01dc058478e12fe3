#pragma once

#include <string>

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// Its rules are still to come: it is saved, and does nothing.
class LuckyWheelSetting : public EventSetting {
public:
    explicit LuckyWheelSetting(UserProgress& progress) : EventSetting(progress, "luckyWheel", CorvexEvent::EventTypes::LuckyWheel) {}
    void EnableGoldenSpin(const std::string& bundleId) {}
    bool IsClaimable() const { return false; }
    bool GetClaimedNormalSpin() const { return false; }
};

}  // namespace Corvex
