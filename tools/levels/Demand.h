#pragma once

#include "Plan.h"
#include "game/board/model/TilesDefinition.h"

namespace Levels {

// The requirements for a level, which depend on its number.
struct Demand {
    double tileCount;
    double layers;
    double winChance;   // for a simulated player. Real players win more often.
};

// Levels become larger and harder, in waves of ten. Each wave ends with a hard level. The levels in the middle of a wave, and those
// after a hard level, are easier. Levels with new kinds of tiles are always easy.
Demand GetDemand(const PlannedLevel& plan);
bool IsHard(const PlannedLevel& plan);

// Distributes the tiles among the suits that players know at this level. In harder levels, more faces occur four times, so
// that players have more to decide.
Corvex::Zuzivaz::TilesDefinition ChooseSuits(int tileCount, const PlannedLevel& plan);

}  // namespace Levels
