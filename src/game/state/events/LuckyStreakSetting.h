#pragma once

#include <string>
#include <vector>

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
    bool IsLuckyStreakAvailable() const { return false; }
    int GetLuckyStreakLevel() const { return 0; }
    std::vector<std::string> GetCurrentRewards() const { return {}; }   // ids
};

}  // namespace Corvex
