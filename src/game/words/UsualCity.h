#pragma once

namespace Corvex {

// How a city is usually built. What the configuration tells of one that is shorter, or has its gates elsewhere, holds.
struct UsualCity {
    static constexpr int gates = 3, levelsPerGate = 20, levels = gates * levelsPerGate;
    static constexpr int mostCities = 1000, mostLevels = 1000;   // of any kind: who tells of more is mistaken
};

}  // namespace Corvex
