#pragma once

#include <set>
#include <string>

namespace Corvex {

// What goes wrong at the ad network within this program: for tests, and for people who want to see what the game makes of
// it.
struct AdTroubles {
    bool startsNever = false;
    std::set<std::string> emptyUnits;   // for which there is no ad
    double loadSeconds = 0.6;
    bool loadsNever = false;            // no answer at all

    bool failsToShow = false;
    double openSeconds = 0.2;
    bool opensNever = false;
    bool vanishes = false;              // once its time is over it is gone, and nobody is told
    double rewardDelay = 0;             // seconds after it was earned, perhaps after the ad was closed

    static AdTroubles& Get() {
        static AdTroubles troubles;
        return troubles;
    }
};

}  // namespace Corvex
