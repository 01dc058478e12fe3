#pragma once

#include <compare>
#include <string>

namespace Corvex {

// A level's place in the whole game. The end-of-content world has a negative id and so comes before all cities.
struct WorldLevelIndex {
    static constexpr int endOfContentWorld = -100;

    int worldIndex = 0;
    int levelIndex = 0;

    static WorldLevelIndex Parse(const std::string& text);
    std::string ToString() const;   // "2_17"

    bool IsFirstLevel() const { return *this == WorldLevelIndex(); }
    auto operator<=>(const WorldLevelIndex&) const = default;
};

}  // namespace Corvex
