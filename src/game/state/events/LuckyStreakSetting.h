#pragma once

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// Its rules are still to come: it is saved, and does nothing.
struct LuckyStreakSetting : EventSetting {
    explicit LuckyStreakSetting(UserProgress& progress)
        : EventSetting(progress, "luckyStreak", CorvexEvent::EventTypes::LuckyStreak) {}
    void HandleLevelStart(auto&&...) {}
    void HandleLevelQuit(auto&&...) {}
    void ApplyTempLuckyStreakLose() {}
    void TransitionSettings() {}
    int GetLuckyStreakLevel() const { return 0; }
};

}  // namespace Corvex
