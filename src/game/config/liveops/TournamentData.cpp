#include "game/config/liveops/TournamentData.h"

#include <algorithm>
#include <cstdio>

#include <fmt/format.h>

#include "engine/core/JsonRecord.h"

namespace Corvex {
namespace {

Engine::UtcTime ToTime(std::int64_t timestamp, Engine::UtcTime otherwise) {
    return timestamp ? Engine::UtcTime(std::chrono::milliseconds(timestamp)) : otherwise;
}

}  // namespace

// Reads the ID of a leaderboard. For example, "0_1_12_3_7" is for tournament 12 of type 1, and for the players in league 3,
// division 7. The first number says which tournaments share these leagues. Missing numbers count as 0.
TournamentData::TournamentInfo TournamentData::TournamentInfo::FromLeaderboardId(const std::string& leaderboardId) {
    TournamentInfo info;
    int sharedLeague = 0, type = 0;
    std::sscanf(leaderboardId.c_str(), "%9d_%9d_%9d_%9d_%9d", &sharedLeague, &type, &info.tournament, &info.league,
                &info.division);
    info.sharedLeague = static_cast<SharedLeagueTypes>(sharedLeague);
    info.type = static_cast<TournamentTypes>(type);
    return info;
}

std::string TournamentData::TournamentInfo::GetLeaderboardId() const {
    return fmt::format("{}_{}_{}", GetRootId(), league, division);
}

std::string TournamentData::TournamentInfo::GetRootId() const {
    return fmt::format("{}_{}_{}", static_cast<int>(sharedLeague), static_cast<int>(type), tournament);
}

const std::string& TournamentData::LeagueDefinition::RankData::GetBundleIdByWeek(int weekIndex) const {
    return 0 <= weekIndex && weekIndex < std::ssize(bundleIds) ? bundleIds[weekIndex] : bundleId;
}

// Returns the reward for a rank in the leaderboard, or null if there is none.
const TournamentData::LeagueDefinition::RankData* TournamentData::LeagueDefinition::GetRankData(int rank) const {
    const auto containsRank = [=](const Range& range) {
        return range.max == -1 ? rank >= range.min.value_or(0) : range.IsInRange(rank);   // -1: no upper limit
    };
    const auto found = std::ranges::find_if(
        ranks, [=](const RankData& data) { return data.rank && std::ranges::any_of(*data.rank, containsRank); });
    return found != ranks.end() ? &*found : nullptr;
}

// If the tournament has no timestamps, GetStartDate() returns the first possible date, and GetEndDate() the last one.
Engine::UtcTime TournamentData::GetStartDate() const {
    return ToTime(startTimestamp, std::chrono::sys_days(std::chrono::year(1) / 1 / 1));
}
Engine::UtcTime TournamentData::GetEndDate() const {
    return ToTime(endTimestamp, std::chrono::sys_days(std::chrono::year(10000) / 1 / 1) - std::chrono::microseconds(1));
}

}  // namespace Corvex

template const Engine::JsonType& Engine::GetJsonType<std::vector<Corvex::TournamentData>>();
