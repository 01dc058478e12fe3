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

// Each tutorial belongs to a certain level. Some were added to the game later. Players who have already passed the level of such a
// tutorial see it in the next level that has no tutorial of its own.
template <class FTUE>
bool HasMissedTutorial(const LevelData& level, SpecialType type) {
    const WorldLevelIndex index = level.worldLevelIndex;
    const bool isAfterItsLevel = GetTutorials().IsAfterLevelOf<FTUE>(index) || level.levelContext == typeid(EOCLevelContext);
    return isAfterItsLevel && !GetPlayer().GetProgress().HasPlayedPowerUpFTUE(type) &&
           !GetTutorials().IsLevelOfAnyTutorial(index);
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
    // Only long-time players have a button for the highlight: they played its tutorial before undo was added to the game. The
    // button is disabled if a booster from a lucky streak already highlights the free tiles.
    const bool hasHighlightButton = !UndoAvailability::IsUndoAvailableOrLocked(levelData);
    const bool isAlreadyHighlighted = std::ranges::find(boosters, BoostTypes::LuckyStreakHighlight) != boosters.end();
    const bool canUseHighlight = hasHighlightButton && !isAlreadyHighlighted;
    if (canUseHighlight && TryStartInItsLevel<HighlightBoostFTUE>(index, GetHighlight())) return;
    if (TryStartInItsLevel<BombFTUE>(index, GetBomb())) return;
    if (TryStartInItsLevel<HintFTUE>(index, GetHint())) return;
    if (canUseHighlight && TryStartVideoFTUE(index)) return;
    if (TryStartPossibleMatchFTUE(levelData)) return;
    TryStartDartFTUE(levelData);
}

// Shows players that they can get the highlight for watching a video.
bool PowerUpManager::TryStartVideoFTUE(WorldLevelIndex index) {
    return CanOfferHighlightForVideo(index) && GetTutorials().TryStartFTUE<RewardedVideoFTUE>([&](auto& tutorial) {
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
        tutorial.onShowPowerUpPanel = [animate] { animate(true); };
        tutorial.onFTUEDone = [animate] { animate(false); };
    });
}

// The tutorial about the video is only for players who have no highlight, and who haven't seen this tutorial yet.
bool PowerUpManager::CanOfferHighlightForVideo(WorldLevelIndex index) const {
    return !GetPlayer().GetProgress().GetRewardedVideoFTUEPlayedSetting("FreeHighlightBoost") &&
           CanShowRewardedAd() &&
           GetPlayer().GetConsumables().GetBoostAmount(BoostTypes::HighlightPlayableTiles) < 1 &&
           GetConfiguration().GetAbsoluteLevelIndex(index) >=
               GetHighlight()->GetIntroductionLevel();
}

// Called after each match. Starts the tutorial about undo in the level that it belongs to, once in each attempt at that level. In
// later levels, it only starts for players who have missed it. Matches of bombs can't be undone, so they don't start it.
void PowerUpManager::TryStartFTUEonMatch(const LevelData& levelData, bool byBomb) {
    FTUEManager& tutorials = GetTutorials();
    if (tutorials.IsRunning() || levelData.levelContext == typeid(TileSetLevelContext) || byBomb) return;
    const bool isDueInItsLevel =
        tutorials.IsLevelOf<UndoFTUE>(levelData.worldLevelIndex) && !isUndoFTUEPlayedOnCurrentLevel;
    if (!isDueInItsLevel && !HasMissedTutorial<UndoFTUE>(levelData, SpecialType::Undo)) return;
    if (!UndoAvailability::CanStartUndoFTUE()) return;
    isUndoFTUEPlayedOnCurrentLevel = tutorials.TryStartFTUE<UndoFTUE>(
        [&](UndoFTUE& tutorial) { tutorial = {{GetUndo()}, levelData.worldLevelIndex}; });
}

// Starts the tutorial about the dart if this is the tutorial's level, or if the player has missed it there. The tutorial points at
// a tile that the dart can hit. Of all these tiles, sorted by column, it is the middle one.
bool PowerUpManager::TryStartDartFTUE(const LevelData& levelData) {
    FTUEManager& tutorials = GetTutorials();
    if (tutorials.IsRunning() || levelData.levelContext == typeid(TileSetLevelContext)) return false;
    const bool isDueInItsLevel =
        tutorials.IsLevelOf<DartFTUE>(levelData.worldLevelIndex) && !isDartFTUEPlayedOnCurrentLevel;
    if (!isDueInItsLevel && !HasMissedTutorial<DartFTUE>(levelData, SpecialType::Dart)) return false;

    TileList targets = gameController->GetModel()->GetDartableTiles();
    if (targets.empty()) return false;
    std::ranges::stable_sort(targets, {}, [](const TileRef& tile) {
        const TilePosition position = tile->GetBounds().position;
        return std::pair(-position.x, position.y);
    });
    const auto target = (*gameController->GetView())[targets[targets.size() / 2]->GetBounds().position];
    isDartFTUEPlayedOnCurrentLevel =
        tutorials.TryStartFTUE<DartFTUE>([&](DartFTUE& tutorial) { tutorial = {{GetDart()}, target->GetTransform()}; });
    return isDartFTUEPlayedOnCurrentLevel;
}

}  // namespace Corvex::Zuzivaz
