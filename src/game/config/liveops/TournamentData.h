#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Clock.h"
#include "game/config/segmentation/Ranges.h"
#include "game/words/TournamentTypes.h"

namespace Corvex {

// A tournament, with the id of its leaderboard and the reward for each rank.
struct TournamentData {
    struct TournamentInfo {
        SharedLeagueTypes sharedLeague = SharedLeagueTypes::UserLeagues;
        TournamentTypes type = TournamentTypes::UserBlueStar;
        int tournament = 0;
        int league = 0;
        int division = 0;
        int maxLeague = -1;

        // A leaderboard's id consists of the fields above, except maxLeague: "0_0_12_3_7".
        static TournamentInfo FromLeaderboardId(const std::string& leaderboardId);
        std::string GetLeaderboardId() const;
        std::string GetRootId() const;   // "0_0_12"
    };

    struct LeagueDefinition {
        struct RankData {
            std::optional<std::vector<Range>> rank;
            std::string bundleId;
            int chestImageId = 0;
            bool isRewardVisibleInRankings = false;
            double difficultyFactor = 0;
            std::vector<std::string> bundleIds;   // rewards for the first weeks; bundleId is used after that

            const std::string& GetBundleIdByWeek(int weekIndex) const;
        };

        int leagueId = 0;
        int playersPerDivision = 0;
        int promotionRanks = 0, relegationRanks = 0;
        std::vector<RankData> ranks;

        const RankData* GetRankData(int rank) const;
    };

    TournamentInfo tournamentInfo;
    LeagueDefinition leagueDefinition;
    std::int64_t startTimestamp = 0, endTimestamp = 0;   // 0: no limit
    std::string lastLeaderboardId;

    Engine::UtcTime GetStartDate() const;
    Engine::UtcTime GetEndDate() const;
    // The game ignores tournaments for which this is false.
    bool IsPossible() const { return tournamentInfo.tournament >= 0 && GetStartDate() < GetEndDate(); }
};

}  // namespace Corvex
