#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Camera.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/widgets/layout/IResizable.h"
#include "game/words/BoostTypes.h"

namespace Engine {
class Animator;
class Canvas;
class Image;
}

namespace Corvex {

class GameUiSpinCurrency;
class PossibleMatchIndicator;

namespace Zuzivaz {

class ComboCounterView;
class GoalUI;
class InterfaceTransition;
class LevelData;
class ScoreBehaviour;
class TimedLevelEffect;
enum class GoalDefinitions;
struct ComboCounterResult;

// The interface around the board. It passes changes on to the parts that display them, slides these parts in and out, and
// plays the full-screen effects of power-ups.
//
// There are two cameras. The main camera follows the board. The effects camera doesn't move. It only draws effects, and is
// turned off when there are none.
class GameUIManager : public Engine::Component, public IResizable {
    template <class T> using Handle = Engine::Handle<T>;

public:
    static constexpr float dartHitsTime = 2.283f;   // seconds from the start of the effect until the dart hits
    static constexpr float DartFallsTime = 0.8f;    // seconds from the hit until the dart has disappeared
    // Sorting order of the interface parts that stay bright while the player aims a dart.
    static constexpr int BaseSortingForDart = 30500;
    static constexpr int BaseSortingForDartTiles = 30010;   // added to the sorting order of tiles that the dart can hit

    // --- Level
    void ResetGameUI(const LevelData& levelData, const std::vector<BoostTypes>& boosts);
    void SetActive(bool activate);
    void ClearAssets();

    // --- Goals
    void SetActiveGoal(GoalDefinitions type, bool active);
    void UpdateGoalValue(GoalDefinitions type, const std::string& value);
    void UpdateGoalValue(GoalDefinitions type, int value);
    void UpdateTime(Extension::TimeSpan span);

    // --- Score and combo
    void IncreaseScore(int amount);
    void ReduceScore(int amount);
    void UpdateComboCounter(const ComboCounterResult& result, bool includeSound, float volume);
    void PauseComboCounter(bool pause);
    void PauseComboCounterFalldown(bool pause);
    void ResetComboCounter();
    void SetOneMultiplierBack();

    // --- Sliding in and out
    void ShowInterface();
    void HideInterface(bool immediately);
    void HideUpperInterface();
    void HidePowerUps();
    void ShowPowerUps();   // unused
    bool IsInterfaceShown() const { return isInterfaceShown; }
    bool IsReady() const;            // true two frames after the scene has started; the controls can't slide in before that
    void ResizeUI() override;

    // --- Power-ups
    void ShowBombRayBackground();
    void ShowDartBackground(bool show);
    void StartDartEffect(Engine::Transform& tileToDart, bool isTeddyOrLuggage);
    void StartShuffleEffect();
    void CompleteShuffleEffect();
    void TriggerSpinCurrencyAnimation(const std::string& amount);   // unused

    const Handle<Engine::Camera>& GetMainCam() const { return mainCam; }
    const Handle<Engine::Camera>& GetEffectsCamera() const { return effectsCamera; }
    // Turns on the effects camera until the token is released.
    [[nodiscard]] CommandLibrary::Token UseEffectsCamera() { return effectsCameraUsers.Hold(); }
    Handle<Engine::Transform> GetTimeGoalTransform() const;
    const Handle<Engine::Transform>& GetComboDropletTarget() const { return comboDropletTarget; }
    const Handle<Engine::Transform>& GetLastTileDarted() const { return lastTileDarted; }   // unused
    const Handle<ComboCounterView>& GetComboView() const { return comboCounter; }
    const Handle<PossibleMatchIndicator>& GetPossibleMatchIndicator() const { return possibleMatchIndicator; }
    Engine::Vector3 GetSpinCoinTargetPos() const;   // unused

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override { StartRoutine(ResizeInNextFrame(*this)); }
    void OnDisable() override { DisableAllBombEffects(); }

private:
    Handle<Engine::SceneObject> GetAvailableBombEffect() const;
    void DisableAllBombEffects();
    CommandLibrary::CommandEnumerator MoveDartEffectTo(Handle<Engine::Transform> tileToDart);

    Handle<InterfaceTransition> uiTransition;
    Handle<Engine::Transform> uiBase, upperUI, lowerUI;
    Handle<Engine::SceneObject> gameUIClickable;   // contains the controls that react to touches
    Handle<ScoreBehaviour> score;
    Handle<ComboCounterView> comboCounter;
    Handle<PossibleMatchIndicator> possibleMatchIndicator;
    Handle<GoalUI> goalUI;
    Handle<TimedLevelEffect> timedEffect;   // template, copied for each timed level
    Handle<GameUiSpinCurrency> spinCurrency;
    Handle<Engine::Camera> mainCam, effectsCamera;
    Handle<Engine::Transform> comboDropletTarget;

    std::vector<Handle<Engine::SceneObject>> bombEffects;   // one for each bomb effect that can be visible at the same time
    Handle<Engine::Image> backgroundImageDart;
    std::vector<Handle<Engine::Canvas>> aboveBackgroundDart;
    Handle<Engine::Animator> dartEffect, dartSpeedlines;
    Engine::Vector3 dartOffsetFromTile = {0, 0, 0};   // where the dart stops, relative to the middle of the tile
    Handle<Engine::Animator> shuffleEffect;

    Handle<Engine::Transform> lastTileDarted;
    CommandLibrary::Holders effectsCameraUsers;
    bool isInterfaceShown = false;
};

}  // namespace Zuzivaz
}  // namespace Corvex
