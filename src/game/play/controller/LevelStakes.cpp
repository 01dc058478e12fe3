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

// Collects what the player would lose, or couldn't win any more, if they gave up the level now. A popup then warns them.
LosingContent LevelStakes::GetLosingContent() const {
    return {
        .level = controller.GetCurrentLevel(),
        .levelContext = controller.GetLevelContext(),
        // Players who win several levels in a row get free boosters. A loss ends this streak.
        .luckyStreakLevel = GetPlayer().GetProgress().GetEvent<LuckyStreakSetting>().GetLuckyStreakLevel(),
        // The prize for the first win in a level is a snow globe. How it looks depends on how often the player has lost before.
        .lossesBeforeFirstWin = controller.GetLevelStart().GetLossesBeforeFirstWin(),
        .lostBattlePassPoints = GetLostBattlePassPoints(),
        // Points in a tournament after the last city. "EOC" means "end of content".
        .reachedEOCPoints = GetReachedEOCPoints(),
        // The fireflies that the player has collected from the tiles.
        .collectedWatermarks = controller.GetModel()->GetCollectedWatermarks(),
        // True for the levels of an event in which the player has only one try.
        .isTileSetMode = controller.IsTileSetMode(),
        // False if the player had unlimited lives when the level started, or has got them since then.
        .costsLife = GetPlayer().GetConsumables().GetTempHeartToRemove(),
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

// After the last city, players can go on with the levels of the Lantern Festival. "EOC" means "end of content". Each of these
// levels earns points in a tournament. Returns the points that the player would have for this level if they won it now.
int LevelStakes::GetReachedEOCPoints() const {
    const bool isInFestival = dynamic_cast<const EOCLevelContext*>(controller.GetLevelContext().get()) != nullptr;
    if (!isInFestival || !controller.CountsForMap()) return 0;   // testers can start levels that don't count for the map
    LevelSetting& record = GetPlayer().GetProgress().GetLevel(controller.GetCurrentLevel()->worldLevelIndex);
    const int stars = controller.GetCurrentLevel()->GetStarsForScore(controller.GetModel()->GetGameScore());
    const bool hasNeverLostLevel = record.GetLoses() == 0;
    const int pointsForThisWin = hasNeverLostLevel ? 2 * stars : stars;
    const int pointsSoFar = record.GetTournamentScore(TournamentTypes::UserEOC).GetScore();
    return std::max(pointsSoFar, pointsForThisWin);   // only the player's best result in each level counts
}

}  // namespace Corvex::Zuzivaz
