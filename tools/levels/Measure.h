#pragma once

#include "game/board/content/LevelData.h"

namespace Levels {

using Corvex::Zuzivaz::LevelData;

// Whether the level still has the tiles that it was measured with, or isn't to be measured.
bool IsMeasured(const LevelData& level);

// Plays boards of the level in all ways that the sampler knows, and keeps seeds for every chance to win that it finds.
// Scores of won games set the stars.
void Measure(LevelData& level);
bool IsHardEnough(const LevelData& level);   // a hard one has boards that nobody wins

// Hands out three of its seeds, those nearest to its aim, in place of all others: for players of an experiment.
void Adjust(LevelData& level);

// What was found for the same tiles still holds.
void KeepMeasurement(const LevelData& old, LevelData& level);

}  // namespace Levels
