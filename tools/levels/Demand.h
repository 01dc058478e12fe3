#pragma once

#include "Plan.h"
#include "game/board/model/TilesDefinition.h"

namespace Levels {

// What is asked of a level by its number.
struct Demand {
    double tileCount;
    double layers;
    double winChance;   // of the player that measures seeds; people do better
};

// Levels grow and become harder, in waves of ten: up to a hard one, with a rest after it and one in the middle. What is
// new comes in an easy one.
Demand GetDemand(const PlannedLevel& plan);
bool IsHard(const PlannedLevel& plan);

// Deals so many tiles from the suits that are known by then. The harder the level, the more often a face comes again,
// and the more there is to decide.
Corvex::Zuzivaz::TilesDefinition ChooseSuits(int tileCount, const PlannedLevel& plan);

}  // namespace Levels
