#include "game/play/controller/LevelStakes.h"

#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/board/model/GameModel.h"
#include "game/events/BattlePassManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/play/controller/LevelStart.h"
#include "game/state/events/LuckyStreakSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

// Collects what the player would lose if they lost or quit the level now.
LosingContent LevelStakes::GetLosingContent() const {
    return {
        .level = controller.GetCurrentLevel(),
        .levelContext = controller.GetLevelContext(),
        .luckyStreakLevel = GetPlayer().GetProgress().GetEvent<LuckyStreakSetting>().GetLuckyStreakLevel(),
        .lossesBeforeFirstWin = controller.GetLevelStart().GetLossesBeforeFirstWin(),   // shown on the prize for a first win
        .lostBattlePassPoints = GetLostBattlePassPoints(),
        .reachedEOCPoints = GetReachedEOCPoints(),   // of the Lantern Festival, which begins at the end of content ("EOC")
        .collectedWatermarks = controller.GetModel()->GetCollectedWatermarks(),   // fireflies
        .isTileSetMode = controller.IsTileSetMode(),
        .costsLife = GetPlayer().GetConsumables().GetTempHeartToRemove(),   // false if lives were unlimited when the level started
    };
}

// Returns the points that a win would earn for the city pass. Only the first win of a level earns points, and none are needed any
// more once the pass is complete.
int LevelStakes::GetLostBattlePassPoints() const {
    const auto battlePass = DataFramework::Get<BattlePassManager>();
    if (!battlePass->HasBattlePass() || controller.IsTileSetMode()) return 0;
    LevelSetting& record = GetPlayer().GetProgress().GetLevel(controller.GetCurrentLevel()->worldLevelIndex);
    if (battlePass->GetCurrentLevel() == battlePass->GetBPMaxLevel() || record.GetWinCount() != 0) return 0;
    return battlePass->CalculatePoints(record.GetLoses(), controller.GetCurrentLevel()->IsMarkedHard());
}

// Returns how many points the player would have for this level in the tournament of the Lantern Festival, if they won now. Each
// star is worth one point, or two if the player has never lost this level.
int LevelStakes::GetReachedEOCPoints() const {
    // The festival consists of the levels after the last city, at the end of content ("EOC").
    const bool isInFestival = dynamic_cast<const EOCLevelContext*>(controller.GetLevelContext().get()) != nullptr;
    if (!isInFestival || !controller.CountsForMap()) return 0;
    LevelSetting& record = GetPlayer().GetProgress().GetLevel(controller.GetCurrentLevel()->worldLevelIndex);
    const int stars = controller.GetCurrentLevel()->GetStarsForScore(controller.GetModel()->GetGameScore());
    const int pointsForThisWin = record.GetLoses() == 0 ? 2 * stars : stars;
    const int bestResultSoFar = record.GetTournamentScore(TournamentTypes::UserEOC).GetScore();
    return std::max(bestResultSoFar, pointsForThisWin);   // only the best result of each level counts
}

}  // namespace Corvex::Zuzivaz
