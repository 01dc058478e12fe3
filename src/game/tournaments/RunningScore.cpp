#include "game/tournaments/RunningScore.h"

#include "game/foundation/hub/DataFramework.h"
#include "game/state/trees/LevelSetting.h"
#include "game/tournaments/LeaderboardBehaviour.h"

namespace Corvex {

// Returns what the level has added to the player's score in the current tournament of this type.
int GetScoreInCurrentTournament(LevelSetting& level, TournamentTypes type) {
    if (!level.HasTournamentScore(type)) return 0;
    const TournametScoreSetting& saved = level.GetTournamentScore(type);   // may belong to an earlier tournament
    const int currentTournament = DataFramework::Get<LeaderboardBehaviour>()->GetTournament(type).GetConfiguredId();
    return saved.GetId() == currentTournament ? saved.GetScore() : 0;
}

}  // namespace Corvex
