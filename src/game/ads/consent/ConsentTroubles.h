#pragma once

#include <string>

namespace Corvex {

// What goes wrong at the consent platform within this program: for tests, and for people who want to see what the game
// makes of it.
struct ConsentTroubles {
    double delay = 0.3;                // seconds until it answers
    std::string country;               // "DE"; that of the device's culture if empty
    bool isUnreachable = false;
    bool isSilent = false;
    bool cannotClearSession = false;
    bool knowsNoRegion = false;

    static ConsentTroubles& Get() {
        static ConsentTroubles troubles;
        return troubles;
    }
};

}  // namespace Corvex
