#pragma once

#include <set>
#include <string>

namespace Corvex {

// Problems that the simulated ad network can have. Tests use them, and testers can try out how the game reacts.
struct AdTroubles {
    bool neverStarts = false;
    std::set<std::string> emptyUnits;   // ad units that have no ads
    double loadSeconds = 0.6;
    bool neverLoads = false;            // requests for ads aren't answered

    bool failsToShow = false;
    double openSeconds = 0.2;
    bool neverOpens = false;
    bool vanishes = false;              // ads disappear at their end without reporting it
    double rewardDelay = 0;             // in seconds; the reward may arrive after the ad has closed

    static AdTroubles& Get() {
        static AdTroubles troubles;
        return troubles;
    }
};

}  // namespace Corvex
