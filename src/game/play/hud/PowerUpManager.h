#pragma once

#include <map>
#include <optional>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/graphics/Particles.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/play/hud/PowerUpKinds.h"
#include "game/words/BoostTypes.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex::Zuzivaz {

class GameController;
class GameUIManager;

struct PowerUpEventArgs {
    SpecialType powerUpType;
};

// The bar of power-ups below the board. It decides what a tap on one of its buttons does: use one, sell one, or tell
// why not. What is used it takes from the player's stock and hands to the controller, which plays it. None is used or
// sold that would do nothing.
class PowerUpManager : public Engine::Component {
    template <class T> using Handle = Engine::Handle<T>;

public:
    Engine::Event<const PowerUpEventArgs&> powerUpUsed;

    // A level starts
    void ActivatePowerupUndo(bool activate);
    void Reset();
    void InitPowerUps(const LevelData& level);

    // Taps
    void OnPowerUpButtonPressed(PowerUpBase& powerUp);
    void OnPauseButtonPressed();
    void TakeDart();   // from the stock, once it is thrown

    // Undo comes and goes with the matches that are made.
    void UpdateUndoEnabled(bool enable, bool doAnimation, const std::shared_ptr<const TileSetData>& setData,
                           const std::shared_ptr<MatchResult>& result);

    // The buttons call for attention while few matches are left, and one of them when the player seems stuck.
    void AnimateActivePowerUps(bool canHighlight, float ilbHighLightDelay, bool isForced);
    void Freeze(bool freeze);
    void HighlightPowerup(SpecialType type);
    void StopHighlightPowerup(SpecialType type);
    void AnimatePowerUp(SpecialType type, bool animate) { powerUpDict.at(type)->Highlight(animate); }
    void BeatPoweUp(SpecialType type) { powerUpDict.at(type)->Beat(); }
    void UpdatePrices();
    void ActivateSuperBoosterBombAnimation() { GetBomb()->RestartSuperAnimation(); }

    // Tutorials
    void TryStartFTUEonStart(const LevelData& levelData, const std::vector<BoostTypes>& boosters);
    void TryStartFTUEonMatch(const LevelData& levelData, bool byBomb);
    bool TryStartDartFTUE(const LevelData& levelData);
    bool IsInLevelFTUERunning() const;
    void SetBlockForFTUE(bool active, bool withUI);
    void EnableFTUEMode(SpecialType type) { powerUpDict.at(type)->EnableFTUEMode(); }

    Handle<PowerUpBase> GetBomb() const { return powerUpDict.at(SpecialType::Bomb); }
    Handle<PowerUpBase> GetHint() const { return powerUpDict.at(SpecialType::Hint); }
    Handle<PowerUpBase> GetShuffle() const { return powerUpDict.at(SpecialType::Shuffle); }
    Handle<PowerUpUndo> GetUndo() const { return Get<PowerUpUndo>(SpecialType::Undo); }
    Handle<PowerUpDart> GetDart() const { return Get<PowerUpDart>(SpecialType::Dart); }
    Handle<PowerUpHighlight> GetHighlight() const { return Get<PowerUpHighlight>(SpecialType::HighlightBoost); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;

private:
    template <class T>
    Handle<T> Get(SpecialType type) const { return dynamic_cast<T*>(powerUpDict.at(type).Get()); }

    void ShowMessagePu(const std::string& message);
    bool IsOfUse(const PowerUpBase& powerUp);   // else it says so
    void TriggerPowerUp(PowerUpBase& powerUp);
    bool TryConsumePowerUp(SpecialType type);
    void ShowBurst(PowerUpBase& powerUp);
    void ShowAmounts();

    void BuyPowerUp(PowerUpBase& powerUp);
    void TryBuyPowerUp(PowerUpBase& powerUp);
    void OnSaleFinished(PowerUpBase& powerUp, bool isBought);
    void ActivatePowerUpAndIncreaseBoughtCount(PowerUpBase& powerUp, bool increasePrice);
    std::optional<int> GetWatermarksInLevel() const;

    bool TryStartVideoFTUE(WorldLevelIndex index);
    bool TryStartPossibleMatchFTUE(const LevelData& levelData);
    bool CanOfferHighlightForVideo(WorldLevelIndex index) const;

    std::vector<SpecialType> GetActivePowerUps() const;
    void StopHighlighting();
    void UpdateActivePowerUpAnimation();
    void EnqueueLowMatches(const std::vector<SpecialType>& kinds);
    void EnqueueBeats(const std::vector<SpecialType>& kinds);
    CommandLibrary::CommandDelegate WaitWhilePaused() const;

    // The scene
    Handle<GameController> gameController;
    Handle<GameUIManager> gameUI;
    std::vector<Handle<PowerUpBase>> powerUps;
    Handle<Engine::Button> pauseButton;
    Handle<Engine::ParticleEmitter> particles;
    Handle<Engine::Animator> animator;   // of what undo holds

    std::map<SpecialType, Handle<PowerUpBase>> powerUpDict;
    std::vector<SpecialType> allPowerUps;        // those that call for attention, in the order in which they do
    std::optional<CommandLibrary::CommandQueue> powerUpAnimationQueue;   // while the buttons call for attention
    bool animatingWithUndo = false;              // with undo among them
    bool requireToShowHighlight = false;         // they don't look like it yet
    bool highLightingLowPossibleMatch = false;

    bool isUndoActive = false;                   // the level has undo
    bool highlightApplied = false;
    bool isDartFree = false;                     // a tutorial gave the one that is aimed
    bool infoPuOpen = false;
    bool isUndoFTUEPlayedOnCurrentLevel = false;
    bool isDartFTUEPlayedOnCurrentLevel = false;
};

}  // namespace Corvex::Zuzivaz
