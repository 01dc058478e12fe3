#include "game/tournaments/RunningScore.h"

#include "game/foundation/hub/DataFramework.h"
#include "game/state/trees/LevelSetting.h"
#include "game/tournaments/LeaderboardBehaviour.h"

namespace Corvex {

// Returns what the level has added to the player's score in the current tournament of this type.
int GetRunningScore(LevelSetting& level, TournamentTypes type) {
    if (!level.HasTournamentScore(type)) return 0;
    const TournametScoreSetting& counted = level.GetTournamentScore(type);
    const int running = DataFramework::Get<LeaderboardBehaviour>()->GetTournament(type).GetConfiguredId();
    return counted.GetId() == running ? counted.GetScore() : 0;
}

}  // namespace Corvex
