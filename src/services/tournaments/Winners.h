#pragma once

#include <string>
#include <vector>

#include "services/tournaments/Board.h"

namespace Services {

// The winner of a weekly EOC tournament, who can be an invented or a real player. The leaderboard's id is added to the
// profiles of the winner and of their club.
struct Winner {
    TournamentDate week;
    Board::Place place;

    std::string GetBoardId() const;

    static std::vector<Winner> GetLast(const BackendState& state, int weeks);   // the latest first
    static std::string FindClub(const BackendState& state, const Board::Place& place);
};

std::string GetBoardId(const TournamentDate& date, int league, int division);

}  // namespace Services
