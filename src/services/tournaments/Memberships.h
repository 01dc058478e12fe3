#pragma once

#include <map>
#include <string>

#include "services/clubs/ClubOutline.h"
#include "services/tournaments/Board.h"

namespace Services {

// Which club each of those in a ranking is in, as far as rankings show it.
class Memberships {
public:
    explicit Memberships(const BackendState& state);

    std::optional<Corvex::Clubs::BasicClubProfile> Find(const Board::Place& place);
    Corvex::RankingUserProfile MakeEntry(const Board::Place& place, int rank, const std::string& reader);

private:
    const BackendState& state;
    std::string lastWinner, lastBoard;            // behind the last city, if it was one of the people
    std::map<std::string, std::string> changed;   // the clubs of members where players had a hand in it
    std::map<std::string, Corvex::Clubs::BasicClubProfile> profiles;   // by club
};

}  // namespace Services
