#pragma once

#include "game/board/content/LevelData.h"

namespace Levels {

using Corvex::Zuzivaz::LevelData;

// Returns true if the level hasn't changed since it was measured, or if it must not be measured.
bool IsMeasured(const LevelData& level);

// Plays many boards with different strategies, and saves seeds with different win chances. If the level is new or has changed, also
// sets the scores that are needed for stars.
void Measure(LevelData& level);
bool IsHardEnough(const LevelData& level);   // false if a hard level has too few boards that are never won

// Limits the level to the three seeds that are closest to its planned win chance. This is for players in an experiment.
void Adjust(LevelData& level);

// Copies the measured values from `old` if the level has the same tiles.
void KeepMeasurement(const LevelData& old, LevelData& level);

}  // namespace Levels
