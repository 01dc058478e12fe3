#pragma once

#include <array>

namespace Services {

// Returns the scores that are needed for one, two and three stars. The level's index is counted over all cities.
const std::array<float, 3>& GetStarScores(int absoluteLevelIndex);

}  // namespace Services
