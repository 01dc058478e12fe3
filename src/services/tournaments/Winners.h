#pragma once

#include <string>
#include <vector>

#include "services/tournaments/Board.h"

namespace Services {

// Who was best in a week behind the last city: one of the people, or a player. He and his club bear the board's id.
struct Winner {
    TournamentDate week;
    Board::Place place;

    std::string GetBoardId() const;

    static std::vector<Winner> GetLast(const BackendState& state, int weeks);   // the latest first
    static std::string FindClub(const BackendState& state, const Board::Place& place);
};

std::string GetBoardId(const TournamentDate& date, int league, int division);

}  // namespace Services
