#pragma once

#include <cstdint>
#include <optional>

#include "game/words/TournamentTypes.h"

namespace Services {

// The dates of a tournament. There are three types:
// - UserBlueStar: from Thursday to Saturday, 21:00 in the player's time zone.
// - UserFirstWins: from Sunday to Wednesday, 21:00 in the player's time zone.
// - UserEOC: from Thursday to Thursday, 8:00 UTC. When this tournament ends, its levels are reset. Wins in these levels
//   also count for the other two types, so a UserEOC tournament ends while no tournament of another type is running.
// No two tournaments have the same `number`, even if their types differ.
struct TournamentDate {
    Corvex::TournamentTypes type = Corvex::TournamentTypes::UserBlueStar;
    int number = 0;
    std::int64_t start = 0, end = 0;   // Unix milliseconds

    bool IsRunning(std::int64_t time) const { return start <= time && time < end; }

    static TournamentDate Get(Corvex::TournamentTypes type, int number);
    // Returns the running tournament, or the next one if none is running.
    static TournamentDate FindRunningOrNext(Corvex::TournamentTypes type, std::int64_t time);
    // Returns the running tournament, or the last one if none is running.
    static TournamentDate FindRunningOrLast(Corvex::TournamentTypes type, std::int64_t time);
};

}  // namespace Services
