#pragma once

#include <string>
#include <string_view>

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// Its rules are still to come: it is saved, and does nothing.
struct SuperBoosterSetting : EventSetting {
    explicit SuperBoosterSetting(UserProgress& progress)
        : EventSetting(progress, "SuperBoosterEvent", CorvexEvent::EventTypes::SuperBoosterEvent) {}
    bool IsActive() const { return false; }
    bool GetBoosterActivated() const { return false; }
    bool IsActivatedForBooster(std::string_view name) const { return false; }
    void HandleLevelQuit(auto&&...) {}
};

}  // namespace Corvex
