#pragma once

#include <map>
#include <optional>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Particles.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/foundation/commands/Holders.h"
#include "game/play/hud/PowerUpKinds.h"
#include "game/words/BoostTypes.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex::Zuzivaz {

class GameController;
class GameUIManager;

struct PowerUpEventArgs {
    SpecialType powerUpType;
};

// The bar of power-ups below the board. It decides what happens when the player taps a power-up: it is used, it is offered
// for sale, or a message explains why it can't be used. Power-ups that would have no effect are neither used nor sold. This
// class takes used power-ups from the player's stock, and GameController shows their effects.
class PowerUpManager : public Engine::Component {
    template <class T> using Handle = Engine::Handle<T>;

public:
    Engine::Event<const PowerUpEventArgs&> powerUpUsed;

    // --- Start of a level
    void ShowUndoOrHighlight(bool showUndo);   // both buttons have the same place in the bar
    void Reset();
    void InitPowerUps(const LevelData& level);

    // --- Input
    void OnPowerUpButtonPressed(PowerUpBase& powerUp);
    void OnPauseButtonPressed();
    void SpendDart();   // takes a dart from the player's stock; called when the dart is thrown
    // As long as anybody holds this token, the bar looks disabled and ignores taps. Use it if taps would be ignored for seconds.
    [[nodiscard]] CommandLibrary::Token Disable() { return disablers.Hold(); }

    // Enables or disables the undo button. `result` is the match that the player can undo next.
    void UpdateUndoEnabled(bool enable, bool doAnimation, const std::shared_ptr<const TileSetData>& setData,
                           const std::shared_ptr<MatchResult>& result);

    // Animate the power-ups to call for attention: all of them while few matches are left, or a single one if the player
    // seems to be stuck.
    void AnimateActivePowerUps(bool areFewMatchesLeft, float delay, bool isForced);
    void Freeze(bool freeze);
    void HighlightPowerup(SpecialType type);
    void StopHighlightPowerup(SpecialType type);
    void AnimatePowerUp(SpecialType type, bool animate) { powerUpDict.at(type)->Highlight(animate); }
    void BeatPoweUp(SpecialType type) { powerUpDict.at(type)->Beat(); }
    void UpdatePrices();
    void ActivateSuperBoosterBombAnimation() { GetBomb()->RestartSuperAnimation(); }

    // --- Tutorials
    void TryStartFTUEonStart(const LevelData& levelData, const std::vector<BoostTypes>& boosters);
    void TryStartFTUEonMatch(const LevelData& levelData, bool byBomb);
    bool TryStartDartFTUE(const LevelData& levelData);
    bool IsInLevelFTUERunning() const;
    void SetBlockForFTUE(bool active, bool withLock);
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

    void UndoAfterFlight();
    void ShowMessage(const std::string& message);
    bool CheckUsable(const PowerUpBase& powerUp);   // shows a message if the power-up would have no effect
    void TriggerPowerUp(PowerUpBase& powerUp);
    bool TryConsumePowerUp(SpecialType type);
    void ShowBurst(PowerUpBase& powerUp);
    void ShowAmounts();
    void FadeBar();

    void BuyPowerUp(PowerUpBase& powerUp);
    void ToggleHighlightDialog(PowerUpBase& highlight);
    void ShowSalePopup(PowerUpBase& powerUp, const Bundle& usualBundle);
    void BuyHighlight(PowerUpBase& highlight);
    void OnSaleFinished(PowerUpBase& powerUp, bool isBought);
    void UseNewPowerUp(PowerUpBase& powerUp, bool increasePrice);
    std::optional<int> GetWatermarksInLevel() const;

    bool TryStartFreeHighlightFTUE(WorldLevelIndex index);
    bool TryStartPossibleMatchFTUE(const LevelData& levelData);
    bool IsHighlightVideoTutorialDue(WorldLevelIndex index) const;

    std::vector<SpecialType> GetActivePowerUps() const;
    void StopHighlighting();
    void UpdateActivePowerUpAnimation();
    void EnqueueLightUp(const std::vector<SpecialType>& kinds);
    void EnqueueBeats(const std::vector<SpecialType>& kinds);
    CommandLibrary::CommandDelegate WaitWhilePaused() const;

    // --- Scene objects
    Handle<GameController> gameController;
    Handle<GameUIManager> gameUI;
    std::vector<Handle<PowerUpBase>> powerUps;
    Handle<Engine::Button> pauseButton;
    Handle<Engine::CanvasGroup> bar;   // contains all buttons
    Handle<Engine::ParticleEmitter> particles;
    Handle<Engine::Animator> animator;   // animates the tiles on the undo button

    std::map<SpecialType, Handle<PowerUpBase>> powerUpDict;
    std::vector<SpecialType> attentionKinds;   // power-ups that can call for attention, in the order of their animations
    std::optional<CommandLibrary::CommandQueue> powerUpAnimationQueue;   // only set while power-ups call for attention
    bool animatingWithUndo = false;   // whether undo is one of the animated power-ups
    bool mustLightUp = false;         // true until the power-ups have lit up; afterwards they only beat

    CommandLibrary::Holders disablers;
    Engine::RunningRoutine lateUndo;   // waits until the player can undo their last match
    double ignoresTapsUntil = 0;       // taps before this time were only meant to speed up an animation or a tutorial
    bool isBlockedByTutorial = false;
    bool hasUndoInLevel = false;
    bool highlightApplied = false;
    bool isDartFree = false;   // a tutorial has given the player the dart that is being aimed
    bool isMessageOpen = false;
    bool isUndoFTUEPlayedOnCurrentLevel = false;
    bool isDartFTUEPlayedOnCurrentLevel = false;
};

}  // namespace Corvex::Zuzivaz
