#pragma once

#include <optional>
#include <string>
#include <vector>

#include "services/backend/BackendState.h"
#include "services/people/Crowd.h"
#include "services/tournaments/TournamentCalendar.h"

namespace Services {

// The ranking of a tournament at a moment. The people's scores follow from the levels that they win, so nobody speeds
// up because a player does.
class Board {
public:
    struct Place {
        std::string id;                 // of a player…
        std::optional<Fellow> fellow;   // …or one of the people
        int score = 0;
    };

    // Of one player's division, or of all behind the last city.
    Board(const BackendState& state, const std::string& accountId, const Account::TournamentEntry& entry,
          std::int64_t time);

    const std::vector<Place>& GetPlaces() const { return places; }   // the best first, none without a score
    int FindRank(const std::string& accountId) const;                // from 0; -1 without a score

    // 29 people of his league who played about as much as he in the week before.
    static std::vector<int> DrawDivision(const TournamentDate& date, int league, double levelsADay,
                                         double pointsALevel);
    static int GetLeague(const Fellow& fellow, std::int64_t time);
    static int GetScore(const Fellow& fellow, const TournamentDate& date, std::int64_t time);
    static int GetScore(const BackendState& state, const std::string& accountId, const TournamentDate& date);

    // Behind the last city, once the week is over. Who came there later has none.
    static int GetFinalScore(const Fellow& fellow, const TournamentDate& week);
    static std::vector<int> GetFinalScores(const BackendState& state, const TournamentDate& week);   // the best first

private:
    std::vector<Place> places;
};

}  // namespace Services
