#pragma once

#include <cstdint>

namespace Corvex {

// What goes wrong at the backend within this program: for tests, and for people who want to see what the game makes of
// it. Shares are of all calls, from 0 to 1.
struct BackendTroubles {
    double delay = 0.3;     // seconds until an answer comes, as on a good line
    float hasty = 0;        // it comes at once, before older ones
    float refused = 0;      // nothing is done, and the status tells so
    float lost = 0;         // it is done, but the answer never arrives
    float garbled = 0;      // it is done, but nobody can read the answer
    bool isUnderMaintenance = false;
    double clockAhead = 0;  // seconds by which the phone shows a later date than the backend has
    std::int64_t clubsRestUntil = 0;   // Unix milliseconds: clubs alone are under maintenance, and say until when

    static BackendTroubles& Get() {
        static BackendTroubles troubles;
        return troubles;
    }
};

}  // namespace Corvex
