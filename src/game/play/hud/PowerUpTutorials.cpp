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

// Each tutorial ("FTUE") about a power-up belongs to a certain level. Returns true if it should start now: when the player is in
// this level, or in a later level if they have missed the tutorial.
template <class FTUE>
bool IsTutorialDue(const LevelData& level, SpecialType powerUp, bool hasStartedInThisAttempt) {
    const bool isOfTileSetEvent = level.levelContext == typeid(TileSetLevelContext);   // these levels have no such tutorials
    if (GetTutorials().IsRunning() || isOfTileSetEvent) return false;
    const bool isItsLevel = GetTutorials().IsLevelOf<FTUE>(level.worldLevelIndex);
    if (isItsLevel && !hasStartedInThisAttempt) return true;   // when the player tries the level again, they see it again
    return IsMissedTutorialDue<FTUE>(level, powerUp);
}

// Returns true if the bar of power-ups has a button that highlights free tiles. Most players have undo in its place. The button is
// disabled if a booster, the reward for several wins in a row, already highlights the tiles.
bool HasUsableHighlight(const LevelData& level, const std::vector<BoostTypes>& boosters) {
    const bool hasUndoInstead = UndoAvailability::IsUndoAvailableOrLocked(level);
    const bool isAlreadyHighlighted = std::ranges::find(boosters, BoostTypes::LuckyStreakHighlight) != boosters.end();
    return !hasUndoInstead && !isAlreadyHighlighted;
}

// Returns one of the tiles, near the middle of the board.
TileRef FindMiddleTile(TileList tiles) {
    // Sorts the tiles by columns, from right to left, and each column from top to bottom. The middle of this list is somewhere near
    // the middle of the board.
    std::ranges::stable_sort(tiles, {}, [](const TileRef& tile) {
        const TilePosition position = tile->GetBounds().position;
        return std::pair(-position.x, position.y);
    });
    return tiles[tiles.size() / 2];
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
    if (canUseHighlight && TryStartFreeHighlightFTUE(index)) return;   // players can get a highlight for watching a video
    if (TryStartPossibleMatchFTUE(levelData)) return;
    TryStartDartFTUE(levelData);
}

// Shows players that they can get the highlight for watching a video.
bool PowerUpManager::TryStartFreeHighlightFTUE(WorldLevelIndex index) {
    return IsHighlightVideoTutorialDue(index) && GetTutorials().TryStartFTUE<RewardedVideoFTUE>([&](auto& tutorial) {
        tutorial.clickTarget = GetHighlight()->template GetComponent<Engine::Button>();
    }, "FreeHighlightBoost");
}

// The screen shows how many matches the player can make now. Starts the tutorial about this number if they should see it now. The
// tutorial also shows how the power-ups begin to move when only a few matches are left.
bool PowerUpManager::TryStartPossibleMatchFTUE(const LevelData& levelData) {
    const bool isNumberShown = GetPlayer().GetProgress().IsPossibleMatchActive(levelData);
    if (!isNumberShown) return false;
    // The tutorial belongs to a certain level, and starts each time the player plays it. They only see it in later levels if they
    // have missed it.
    FTUEManager& tutorials = GetTutorials();
    const bool isItsLevel = tutorials.IsLevelOf<PossibleMatchFTUE>(levelData.worldLevelIndex);
    const bool hasMissedIt = !tutorials.HasPlayedFTUE<PossibleMatchFTUE>();
    if (!isItsLevel && !hasMissedIt) return false;
    return tutorials.TryStartFTUE<PossibleMatchFTUE>([&](auto& tutorial) {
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
// haven't seen the tutorial yet. The highlight itself has another tutorial, in an earlier level.
bool PowerUpManager::IsHighlightVideoTutorialDue(WorldLevelIndex index) const {
    const bool isNeeded = !GetPlayer().GetProgress().GetRewardedVideoFTUEPlayedSetting("FreeHighlightBoost") &&
                          CanShowRewardedAd() &&
                          GetPlayer().GetConsumables().GetBoostAmount(BoostTypes::HighlightPlayableTiles) < 1;
    if (!isNeeded) return false;
    const int levelNumber = GetConfiguration().GetAbsoluteLevelIndex(index) + 1;   // indices start at 0, and numbers at 1
    return levelNumber > GetHighlight()->GetIntroductionLevel();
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

// The dart is a power-up that removes a tile of the player's choice. Starts the tutorial about it if the player should see it now,
// and returns true if it has started. The tutorial points at a tile that the dart can hit.
bool PowerUpManager::TryStartDartFTUE(const LevelData& levelData) {
    if (!IsTutorialDue<DartFTUE>(levelData, SpecialType::Dart, isDartFTUEPlayedOnCurrentLevel)) return false;
    const TileList targets = gameController->GetModel()->GetDartableTiles();
    if (targets.empty()) return false;   // the tutorial can still start after an undo, which puts tiles back on the board
    const TilePosition position = FindMiddleTile(targets)->GetBounds().position;
    const Handle<TileView> tileToPoint = (*gameController->GetView())[position];
    isDartFTUEPlayedOnCurrentLevel = GetTutorials().TryStartFTUE<DartFTUE>([&](DartFTUE& tutorial) {
        tutorial.powerUp = GetDart();
        tutorial.tileToPoint = tileToPoint->GetTransform();
    });
    return isDartFTUEPlayedOnCurrentLevel;
}

}  // namespace Corvex::Zuzivaz
