#pragma once

#include <optional>
#include <string>
#include <vector>

#include "services/backend/BackendState.h"
#include "services/people/Crowd.h"
#include "services/tournaments/TournamentCalendar.h"

namespace Services {

// The ranking of a tournament at a certain time. The scores of invented players only depend on the levels that they win. So
// they don't play faster because a real player does.
class Board {
public:
    struct Place {
        std::string id;              // only set for real players
        std::optional<Fellow> bot;   // only set for invented players
        int score = 0;
    };

    // EOC tournaments have one ranking for all players. In other tournaments, this is the ranking of the player's division.
    Board(const BackendState& state, const std::string& accountId, const Account::TournamentEntry& entry,
          std::int64_t time);

    const std::vector<Place>& GetPlaces() const { return places; }   // the best first, without players who have no score
    int FindRank(const std::string& accountId) const;                // starts at 0; -1 without a score

    // Returns the seats of up to 29 invented players from the same league, as opponents for the player. `levelsPerDay` is the
    // number of levels that the player won per day in the week before the tournament.
    static std::vector<int> DrawOpponents(const TournamentDate& date, int league, double levelsPerDay,
                                          double pointsPerLevel);
    static int GetLeague(const Fellow& bot, std::int64_t time);
    static int GetScore(const Fellow& bot, const TournamentDate& date, std::int64_t time);
    static int GetScore(const BackendState& state, const std::string& accountId, const TournamentDate& date);

    // Final scores of an EOC tournament. Players have none if they hadn't finished the last city when the tournament
    // started.
    static int GetFinalScore(const Fellow& bot, const TournamentDate& week);
    static std::vector<int> GetFinalScores(const BackendState& state, const TournamentDate& week);   // the best first

private:
    void AddBot(const Fellow& bot, const TournamentDate& date, std::int64_t time);
    void AddEverybody(const BackendState& state, const TournamentDate& date, std::int64_t time);

    std::vector<Place> places;
};

}  // namespace Services
