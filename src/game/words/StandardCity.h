#pragma once

namespace Corvex {

// The usual structure of a city. The configuration can define cities with fewer levels or other gates.
struct StandardCity {
    static constexpr int gates = 3, levelsPerGate = 20, levels = gates * levelsPerGate;
    static constexpr int maxCities = 1000, maxLevels = 1000;   // upper limits; larger numbers in data are errors
};

}  // namespace Corvex
