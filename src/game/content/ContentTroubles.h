#pragma once

#include <cstddef>

namespace Corvex {

// What goes wrong where content comes from within this program: for tests, and for people who want to see what the game
// makes of it. Shares are of all requests, from 0 to 1.
struct ContentTroubles {
    double bytesPerSecond = 12e6;   // as on a good line; 0 for all at once
    std::size_t cutAfter = 0;       // bytes of a package, after which the connection breaks; never if 0
    float refused = 0;              // the status tells that nothing is to be had
    float garbled = 0;              // packages are damaged on their way

    static ContentTroubles& Get() {
        static ContentTroubles troubles;
        return troubles;
    }
};

}  // namespace Corvex
