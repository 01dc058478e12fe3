#pragma once

#include <cstdint>

namespace Corvex {

// Simulates problems of the built-in backend, for tests and for developers who want to see how the game reacts. The
// problems with type `float` are probabilities from 0 to 1.
struct BackendTroubles {
    double delay = 0.3;     // seconds until the answer arrives
    float hasty = 0;        // the answer arrives at once, even before the answers to earlier calls
    float refused = 0;      // the call fails without being processed
    float lost = 0;         // the call is processed, but the answer never arrives
    float garbled = 0;      // the call is processed, but the answer is damaged
    bool isUnderMaintenance = false;
    double clockAhead = 0;  // seconds by which the device's clock is ahead of the backend's clock
    std::int64_t clubMaintenanceUntil = 0;   // if set, only clubs are under maintenance, until this Unix time in milliseconds

    static BackendTroubles& Get() {
        static BackendTroubles troubles;
        return troubles;
    }
};

}  // namespace Corvex
