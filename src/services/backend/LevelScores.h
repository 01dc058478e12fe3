#pragma once

#include <array>

namespace Services {

// From which score on a level gives one, two and three stars. Levels count over all cities; each is read once.
const std::array<float, 3>& GetStarScores(int absoluteLevelIndex);

}  // namespace Services
