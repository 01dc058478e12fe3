#pragma once

#include <map>
#include <string>

#include "services/clubs/ClubOutline.h"
#include "services/tournaments/Board.h"

namespace Services {

// Finds the clubs of the players in a ranking.
class Memberships {
public:
    explicit Memberships(const BackendState& state);

    std::optional<Corvex::Clubs::BasicClubProfile> FindClub(const Board::Place& place);
    Corvex::RankingUserProfile MakeEntry(const Board::Place& place, int rank, const std::string& reader);

private:
    std::string FindClubOfBot(const Fellow& bot) const;

    const BackendState& state;
    // If an invented player has won the last weekly tournament for players who have finished all cities ("EOC"), these are the ids
    // of this player and of the leaderboard. Otherwise both are empty.
    std::string inventedWinner, wonLeaderboard;
    std::map<std::string, std::string> clubsByMember;   // the ids of clubs that real players have changed, by their members' ids
    std::map<std::string, Corvex::Clubs::BasicClubProfile> profiles;   // by club id
};

}  // namespace Services
