#pragma once

#include "game/words/TournamentTypes.h"

namespace Corvex {

class LevelSetting;

// Returns the level's score in the current tournament of this type. Scores from earlier tournaments count as 0.
int GetScoreInCurrentTournament(LevelSetting& level, TournamentTypes type);

}  // namespace Corvex
