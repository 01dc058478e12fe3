// The part of PowerUpManager that starts the tutorials for power-ups.
#include <algorithm>

#include "engine/ui/Button.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/board/model/GameModel.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/play/hud/GameUIManager.h"
#include "game/play/hud/PossibleMatchIndicator.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/PowerUpTutorials.h"
#include "game/tutorials/UndoAvailability.h"

namespace Corvex::Zuzivaz {

using Engine::Handle;

namespace {

FTUEManager& GetTutorials() { return *FTUEManager::GetInstance(); }

bool CanShowRewardedAd() {
    const auto& ads = DataFramework::Get<Ads::IAdProvider>()->GetRewarded();
    return ads.AllowShow() && ads.IsLoaded();
}

// Each tutorial ("FTUE") about a power-up belongs to a certain level. Some were added to the game later, so players may have passed
// their levels without seeing them. These players see the tutorial in the next level that has no tutorial of its own. Returns true
// if `level` is such a level.
template <class FTUE>
bool IsMissedTutorialDue(const LevelData& level, SpecialType powerUp) {
    const WorldLevelIndex index = level.worldLevelIndex;
    const bool hasSeenTutorial = GetPlayer().GetProgress().HasPlayedPowerUpFTUE(powerUp);
    const bool hasOtherTutorial = GetTutorials().IsLevelOfAnyTutorial(index);
    if (hasSeenTutorial || hasOtherTutorial) return false;
    // The Lantern Festival comes after the last city, but repeats levels of all cities. All of them count as later levels there.
    const bool isAtFestival = level.levelContext == typeid(EOCLevelContext);
    return isAtFestival || GetTutorials().IsAfterLevelOf<FTUE>(index);
}

// Returns true if the tutorial about a power-up should start in this level: once in each attempt at the level that it belongs to,
// and in later levels if the player has missed it. Levels of the tile set event have no such tutorials.
template <class FTUE>
bool IsTutorialDue(const LevelData& level, SpecialType powerUp, bool hasStartedInThisAttempt) {
    if (GetTutorials().IsRunning() || level.levelContext == typeid(TileSetLevelContext)) return false;
    const bool isItsLevel = GetTutorials().IsLevelOf<FTUE>(level.worldLevelIndex);
    return (isItsLevel && !hasStartedInThisAttempt) || IsMissedTutorialDue<FTUE>(level, powerUp);
}

// Returns true if the bar of power-ups has a button that highlights free tiles. Most players have undo in its place. The button is
// disabled if a booster, the reward for several wins in a row, already highlights the tiles.
bool HasUsableHighlight(const LevelData& level, const std::vector<BoostTypes>& boosters) {
    const bool hasUndoInstead = UndoAvailability::IsUndoAvailableOrLocked(level);
    const bool isAlreadyHighlighted = std::ranges::find(boosters, BoostTypes::LuckyStreakHighlight) != boosters.end();
    return !hasUndoInstead && !isAlreadyHighlighted;
}

// Starts the tutorial if this is the level that it belongs to.
template <class FTUE>
bool TryStartInItsLevel(WorldLevelIndex index, const Handle<PowerUpBase>& powerUp) {
    return GetTutorials().IsLevelOf<FTUE>(index) &&
           GetTutorials().TryStartFTUE<FTUE>([&](FTUE& tutorial) { tutorial.powerUp = powerUp; });
}

}  // namespace

void PowerUpManager::SetBlockForFTUE(bool active, bool withLock) {
    for (const auto& powerUp : powerUps) powerUp->SetActiveFTUEBlock(active, withLock);
}

// Called at the start of a level. Starts the first tutorial that is due and possible.
void PowerUpManager::TryStartFTUEonStart(const LevelData& levelData, const std::vector<BoostTypes>& boosters) {
    isUndoFTUEPlayedOnCurrentLevel = isDartFTUEPlayedOnCurrentLevel = false;
    const WorldLevelIndex index = levelData.worldLevelIndex;
    const bool canUseHighlight = HasUsableHighlight(levelData, boosters);
    if (canUseHighlight && TryStartInItsLevel<HighlightBoostFTUE>(index, GetHighlight())) return;
    if (TryStartInItsLevel<BombFTUE>(index, GetBomb())) return;
    if (TryStartInItsLevel<HintFTUE>(index, GetHint())) return;
    if (canUseHighlight && TryStartVideoFTUE(index)) return;
    if (TryStartPossibleMatchFTUE(levelData)) return;
    TryStartDartFTUE(levelData);
}

// Shows players that they can get the highlight for watching a video.
bool PowerUpManager::TryStartVideoFTUE(WorldLevelIndex index) {
    return IsHighlightVideoTutorialDue(index) && GetTutorials().TryStartFTUE<RewardedVideoFTUE>([&](auto& tutorial) {
        tutorial.clickTarget = GetHighlight()->template GetComponent<Engine::Button>();
    }, "FreeHighlightBoost");
}

// Starts the tutorial about the number of possible matches. It also shows how the power-ups call for attention if there are few.
// The tutorial belongs to a certain level, and starts each time that level is played. In later levels, it only starts for players
// who have missed it.
bool PowerUpManager::TryStartPossibleMatchFTUE(const LevelData& levelData) {
    FTUEManager& tutorials = GetTutorials();
    const bool isItsLevel = tutorials.IsLevelOf<PossibleMatchFTUE>(levelData.worldLevelIndex);
    const bool isDue = GetPlayer().GetProgress().IsPossibleMatchActive(levelData) &&
                       (isItsLevel || !tutorials.HasPlayedFTUE<PossibleMatchFTUE>());
    return isDue && tutorials.TryStartFTUE<PossibleMatchFTUE>([&](auto& tutorial) {
        tutorial.possibleMatchIndicator = gameUI->GetPossibleMatchIndicator()->GetObject();
        tutorial.powerUpPanel = GetObject();
        const auto animate = [self = Handle(this)](bool areFewMatchesLeft) {
            if (!self) return;   // the player has left the level
            self->AnimateActivePowerUps(areFewMatchesLeft, /*delay=*/0, /*isForced=*/true);
        };
        tutorial.startPowerUpAnimation = [animate] { animate(true); };
        tutorial.stopPowerUpAnimation = [animate] { animate(false); };
    });
}

// The tutorial shows that players can get a highlight for watching a video. It is only for players who have no highlight, and who
// haven't seen the tutorial yet.
bool PowerUpManager::IsHighlightVideoTutorialDue(WorldLevelIndex index) const {
    return !GetPlayer().GetProgress().GetRewardedVideoFTUEPlayedSetting("FreeHighlightBoost") &&
           CanShowRewardedAd() &&
           GetPlayer().GetConsumables().GetBoostAmount(BoostTypes::HighlightPlayableTiles) < 1 &&
           GetConfiguration().GetAbsoluteLevelIndex(index) >=
               GetHighlight()->GetIntroductionLevel();
}

// Called after each match. Starts the tutorial about undo if it is due. Matches of bombs can't be undone, so they don't start it.
void PowerUpManager::TryStartFTUEonMatch(const LevelData& levelData, bool byBomb) {
    if (byBomb || !UndoAvailability::CanStartUndoFTUE()) return;
    if (!IsTutorialDue<UndoFTUE>(levelData, SpecialType::Undo, isUndoFTUEPlayedOnCurrentLevel)) return;
    isUndoFTUEPlayedOnCurrentLevel = GetTutorials().TryStartFTUE<UndoFTUE>([&](UndoFTUE& tutorial) {
        tutorial.powerUp = GetUndo();
        tutorial.levelIndex = levelData.worldLevelIndex;
    });
}

// Starts the tutorial about the dart if it is due, and returns true if it has started. The tutorial points at a tile that the dart
// can hit. It chooses one in the middle of the board.
bool PowerUpManager::TryStartDartFTUE(const LevelData& levelData) {
    if (!IsTutorialDue<DartFTUE>(levelData, SpecialType::Dart, isDartFTUEPlayedOnCurrentLevel)) return false;

    TileList targets = gameController->GetModel()->GetDartableTiles();
    if (targets.empty()) return false;
    // Sorts the tiles from right to left, and those of a column from top to bottom. So the tile in the middle of the list is near
    // the middle of the board.
    std::ranges::stable_sort(targets, {}, [](const TileRef& tile) {
        const TilePosition position = tile->GetBounds().position;
        return std::pair(-position.x, position.y);
    });
    const TileRef& middleTile = targets[targets.size() / 2];
    const Handle<TileView> tileToPoint = (*gameController->GetView())[middleTile->GetBounds().position];
    isDartFTUEPlayedOnCurrentLevel = GetTutorials().TryStartFTUE<DartFTUE>([&](DartFTUE& tutorial) {
        tutorial.powerUp = GetDart();
        tutorial.tileToPoint = tileToPoint->GetTransform();
    });
    return isDartFTUEPlayedOnCurrentLevel;
}

}  // namespace Corvex::Zuzivaz
