#pragma once

#include <compare>
#include <string>

namespace Corvex {

// The position of a level in the whole game. Levels after the last city have a negative worldIndex, so they come before all
// cities in comparisons.
struct WorldLevelIndex {
    static constexpr int endOfContentWorld = -100;

    int worldIndex = 0;
    int levelIndex = 0;

    static WorldLevelIndex Parse(const std::string& text);
    std::string ToString() const;   // for example "2_17"

    bool IsFirstLevel() const { return *this == WorldLevelIndex(); }
    auto operator<=>(const WorldLevelIndex&) const = default;
};

}  // namespace Corvex
