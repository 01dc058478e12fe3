#pragma once

#include <algorithm>
#include <chrono>
#include <optional>

#include "engine/core/Clock.h"
#include "game/config/liveops/CorvexConfigurable.h"

namespace Corvex {

// The longest time, in seconds, for which a record of the calendar may have to wait.
inline int GetLongestCooldown(const CorvexConfigurable& record) {
    int longest = record.placement.popup.cooldown.seconds.value_or(0);
    if (!record.cooldown) return longest;
    for (const int seconds : record.cooldown->seconds) longest = std::max(longest, seconds);
    return std::max(longest, record.cooldown->startCooldownSeconds.value_or(0));
}

// One that is longer than it can be, by a day, began while the clock went ahead: nobody waits for that time to come.
inline bool IsCoolingDown(std::optional<Engine::UtcTime> until, int longestCooldown) {
    return until && *until <= Engine::Clock::GetUtc() + std::chrono::seconds(longestCooldown) + std::chrono::hours(24);
}

}  // namespace Corvex
