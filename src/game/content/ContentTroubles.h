#pragma once

#include <cstddef>

namespace Corvex {

// Simulates problems with the built-in content server, for tests and for trying out how the game reacts.
// Probabilities are from 0 to 1, for each request.
struct ContentTroubles {
    double bytesPerSecond = 12e6;   // 0 means unlimited
    std::size_t cutAfter = 0;       // the connection breaks after this many bytes of a package; 0 means never
    float refused = 0;              // probability that the server answers with an error
    float garbled = 0;              // probability that a package is damaged during the download

    static ContentTroubles& Get() {
        static ContentTroubles troubles;
        return troubles;
    }
};

}  // namespace Corvex
