#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "game/backend/records/Profiles.h"

namespace Corvex {

// The winner of a tournament.
struct HallOfFameEntry {
    std::optional<RankingUserProfile> profile;   // empty if the winner is the player on this device
    std::int64_t entryTimestamp = 0;
    std::string leaderboardId;

    const std::string& GetId() const { return leaderboardId; }
    bool IsMine() const { return profile && profile->IsMine(); }
};

}  // namespace Corvex
