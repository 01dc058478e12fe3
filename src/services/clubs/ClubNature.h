#pragma once

#include "services/people/Crowd.h"

namespace Services {

// What a club is like.
struct ClubNature {
    Dice dice;
    int linesADay = 0;
    double kindness = 0;   // 0 to 1: how soon its members help

    // Those that players found are good clubs.
    ClubNature(const std::string& clubId, const Crowd::Club* club)
        : dice(Dice(0)[clubId]),
          linesADay(club ? club->linesADay : 10 + dice["lines"].Below(14)),
          kindness(club ? club->kindness : dice["kindness"].Between(0.6, 1)) {}
};

}  // namespace Services
