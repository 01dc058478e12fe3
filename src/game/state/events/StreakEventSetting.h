#pragma once

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// Its rules are still to come: it is saved, and does nothing.
struct StreakEventSetting : EventSetting {
    explicit StreakEventSetting(UserProgress& progress)
        : EventSetting(progress, "StreakEvent", CorvexEvent::EventTypes::StreakEvent) {}
    void HandleLevelStart(auto&&...) {}
    void HandleLevelQuit(auto&&...) {}
    void ApplyTempStreakEventLose() {}
    bool IsActive() const { return false; }
    bool TryValidate() { return false; }
    bool GetNoFallBack() const { return false; }
    bool IsEventCompleted() const { return false; }
    const StreakEvent* GetCurrentConfig() const { return nullptr; }
};

}  // namespace Corvex
