#pragma once

#include "services/people/Crowd.h"

namespace Services {

// The character of a club.
struct ClubNature {
    Dice dice;
    int linesPerDay = 0;
    double kindness = 0;   // from 0 to 1. Members of kinder clubs help each other sooner.

    // `club` is null if a real player has founded the club. These clubs are lively and kind.
    ClubNature(const std::string& clubId, const Crowd::Club* club)
        : dice(Dice(0)[clubId]),
          linesPerDay(club ? club->linesPerDay : 10 + dice["lines"].Below(14)),
          kindness(club ? club->kindness : dice["kindness"].Between(0.6, 1)) {}
};

}  // namespace Services
