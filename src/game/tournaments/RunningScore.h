#pragma once

#include "game/words/TournamentTypes.h"

namespace Corvex {

class LevelSetting;

// What a level counts for in the tournament that the calendar names: nothing, if it was won for the one before.
int GetRunningScore(LevelSetting& level, TournamentTypes type);

}  // namespace Corvex
