#pragma once

#include <string>

namespace Corvex {

// Problems that the simulated consent platform can have. Tests use them, and testers can try out how the game reacts.
struct ConsentTroubles {
    double delay = 0.3;    // in seconds, before each answer
    std::string country;   // such as "DE"; if empty, the device's language settings decide
    bool isUnreachable = false;
    bool isSilent = false;
    bool cannotClearSession = false;
    bool hasUnknownRegion = false;

    static ConsentTroubles& Get() {
        static ConsentTroubles troubles;
        return troubles;
    }
};

}  // namespace Corvex
