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

// Some tutorials were added to the game later. Players who have already passed the tutorial's level see it in the next
// level that has no tutorial of its own.
template <class FTUE>
bool IsDue(const LevelData& level, SpecialType type) {
    const WorldLevelIndex index = level.worldLevelIndex;
    const bool isLate = GetTutorials().IsOverFTUELevel<FTUE>(index) || level.levelContext == typeid(EOCLevelContext);
    return isLate && !GetPlayer().GetProgress().HasPlayedPowerUpFTUE(type) &&
           !GetTutorials().HasAnyLevelBoundFTUE(index);
}

template <class FTUE>
bool TryBound(WorldLevelIndex index, const Handle<PowerUpBase>& powerUp) {
    return GetTutorials().HasLevelBoundFTUE<FTUE>(index) &&
           GetTutorials().TryStartFTUE<FTUE>([&](FTUE& tutorial) { tutorial.powerUp = powerUp; });
}

}  // namespace

void PowerUpManager::SetBlockForFTUE(bool active, bool withUI) {
    for (const auto& powerUp : powerUps) powerUp->SetActiveFTUEBlock(active, withUI);
}

void PowerUpManager::TryStartFTUEonStart(const LevelData& levelData, const std::vector<BoostTypes>& boosters) {
    isUndoFTUEPlayedOnCurrentLevel = isDartFTUEPlayedOnCurrentLevel = false;
    const WorldLevelIndex index = levelData.worldLevelIndex;
    // Only long-time players have a button for the highlight: they played its tutorial before undo was added to the game.
    const bool hasHighlight = !UndoAvailability::IsUndoAvailableOrLocked(levelData) &&
                              std::ranges::find(boosters, BoostTypes::LuckyStreakHighlight) == boosters.end();
    (hasHighlight && TryBound<HighlightBoostFTUE>(index, GetHighlight())) || TryBound<BombFTUE>(index, GetBomb()) ||
        TryBound<HintFTUE>(index, GetHint()) || (hasHighlight && TryStartVideoFTUE(index)) ||
        TryStartPossibleMatchFTUE(levelData) || TryStartDartFTUE(levelData);
}

bool PowerUpManager::TryStartVideoFTUE(WorldLevelIndex index) {
    return CanOfferHighlightForVideo(index) && GetTutorials().TryStartFTUE<RewardedVideoFTUE>([&](auto& tutorial) {
        tutorial.clickTarget = GetHighlight()->template GetComponent<Engine::Button>();
    }, "FreeHighlightBoost");
}

bool PowerUpManager::TryStartPossibleMatchFTUE(const LevelData& levelData) {
    FTUEManager& tutorials = GetTutorials();
    const bool isBound = tutorials.HasLevelBoundFTUE<PossibleMatchFTUE>(levelData.worldLevelIndex);
    const bool isDue = GetPlayer().GetProgress().IsPossibleMatchActive(levelData) &&
                       (isBound || !tutorials.HasPlayedFTUE<PossibleMatchFTUE>());
    return isDue && tutorials.TryStartFTUE<PossibleMatchFTUE>([&](auto& tutorial) {
        tutorial.possibleMatchIndicator = gameUI->GetPossibleMatchIndicator()->GetObject();
        tutorial.powerUpPanel = GetObject();
        const auto animate = [self = Handle(this)](bool canHighlight) {
            if (self) self->AnimateActivePowerUps(canHighlight, 0.5f, true);   // the player may have left the level
        };
        tutorial.onShowPowerUpPanel = [animate] { animate(true); };
        tutorial.onFTUEDone = [animate] { animate(false); };
    });
}

bool PowerUpManager::CanOfferHighlightForVideo(WorldLevelIndex index) const {
    return !GetPlayer().GetProgress().GetRewardedVideoFTUEPlayedSetting("FreeHighlightBoost") &&
           CanShowRewardedAd() &&
           GetPlayer().GetConsumables().GetBoostAmount(BoostTypes::HighlightPlayableTiles) < 1 &&
           GetConfiguration().GetAbsoluteLevelIndex(index) >=
               GetHighlight()->GetIntroductionLevel();
}

void PowerUpManager::TryStartFTUEonMatch(const LevelData& levelData, bool byBomb) {
    FTUEManager& tutorials = GetTutorials();
    if (tutorials.IsRunning() || levelData.levelContext == typeid(TileSetLevelContext) || byBomb) return;
    const bool isBound =
        tutorials.HasLevelBoundFTUE<UndoFTUE>(levelData.worldLevelIndex) && !isUndoFTUEPlayedOnCurrentLevel;
    if (!isBound && !IsDue<UndoFTUE>(levelData, SpecialType::Undo)) return;
    if (!UndoAvailability::CanStartUndoFTUE()) return;
    isUndoFTUEPlayedOnCurrentLevel = tutorials.TryStartFTUE<UndoFTUE>(
        [&](UndoFTUE& tutorial) { tutorial = {{GetUndo()}, levelData.worldLevelIndex}; });
}

// Sorts the tiles that the dart can hit by column. The tutorial points at the middle one.
bool PowerUpManager::TryStartDartFTUE(const LevelData& levelData) {
    FTUEManager& tutorials = GetTutorials();
    if (tutorials.IsRunning() || levelData.levelContext == typeid(TileSetLevelContext)) return false;
    const bool isBound =
        tutorials.HasLevelBoundFTUE<DartFTUE>(levelData.worldLevelIndex) && !isDartFTUEPlayedOnCurrentLevel;
    if (!isBound && !IsDue<DartFTUE>(levelData, SpecialType::Dart)) return false;

    TileList targets = gameController->GetModel()->GetDartableTiles();
    if (targets.empty()) return false;
    std::ranges::stable_sort(targets, {}, [](const TileRef& tile) {
        const TilePosition at = tile->GetBounds().position;
        return std::pair(-at.x, at.y);
    });
    const auto target = (*gameController->GetView())[targets[targets.size() / 2]->GetBounds().position];
    isDartFTUEPlayedOnCurrentLevel =
        tutorials.TryStartFTUE<DartFTUE>([&](DartFTUE& tutorial) { tutorial = {{GetDart()}, target->GetTransform()}; });
    return isDartFTUEPlayedOnCurrentLevel;
}

}  // namespace Corvex::Zuzivaz
