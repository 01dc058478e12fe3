#pragma once

#include <cstdint>
#include <optional>

#include "game/words/TournamentTypes.h"

namespace Services {

// When tournaments run. Blue stars are collected from Thursday to Saturday, first wins count from Sunday to Wednesday,
// both from and to 21:00 where the player lives. Behind the last city one week follows the other, from the same moment for
// all, between those two: what is won there counts for them, too, and is forgotten with its week. Each kind counts up, in
// numbers that no other kind has.
struct TournamentDate {
    Corvex::TournamentTypes type = Corvex::TournamentTypes::UserBlueStar;
    int number = 0;
    std::int64_t start = 0, end = 0;   // Unix milliseconds

    bool IsRunning(std::int64_t time) const { return start <= time && time < end; }

    static TournamentDate Get(Corvex::TournamentTypes type, int number);
    static TournamentDate FindNext(Corvex::TournamentTypes type, std::int64_t time);   // the one that runs, if any does
};

}  // namespace Services
