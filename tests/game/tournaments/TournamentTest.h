#pragma once

#include "game/state/PlayerTest.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

// Creates tournaments and rankings for tests.
class TournamentTest : public PlayerTest {
protected:
    using Kind = TournamentTypes;
    static constexpr std::int64_t hour = 3'600'000, day = 24 * hour;

    // `start` and `end` are hours from now.
    static TournamentData Define(Kind type, int number, std::int64_t start, std::int64_t end, int league = 0) {
        TournamentData definition;
        definition.tournamentInfo = {.type = type, .tournament = number, .league = league, .division = 7};
        definition.tournamentInfo.sharedLeague =
            type == Kind::UserEOC ? SharedLeagueTypes::UserEOC : SharedLeagueTypes::UserLeagues;
        definition.startTimestamp = Engine::Clock::GetUnixMilliseconds() + start * hour;
        definition.endTimestamp = Engine::Clock::GetUnixMilliseconds() + end * hour;
        return definition;
    }
    TournamentHandler& Get(Kind type = Kind::UserBlueStar) { return leaderboard->GetTournament(type); }
    TournamentSetting& GetSetting(Kind type = Kind::UserBlueStar) { return hub->GetSettings().GetTournamentSetting(type); }

    // Creates a ranking of three players. The player has the rank `ownRank`, or isn't ranked.
    static Engine::Json MakeRanking(std::optional<int> ownRank, int score = 50) {
        LeaderboardRanking ranking;
        ranking.leagueDefinition = {.playersPerDivision = 3, .promotionRanks = 1, .relegationRanks = 1};
        for (int i = 0; i < 3; ++i) ranking.topRanks.push_back({});
        if (ownRank) {
            ranking.ownEntry.emplace();
            ranking.ownEntry->rank = *ownRank;
            ranking.ownEntry->score = score;
        }
        return Engine::ToJson(ranking);
    }
};

}  // namespace Corvex
