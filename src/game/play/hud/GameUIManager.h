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

// The interface around the board. Whoever runs a level tells it everything, and it passes that on to the part that
// shows it. It also slides its parts in and out, and plays what a power-up does to the whole screen.
//
// There are two cameras. The main one follows the board; the special one stands still and shows only effects, while
// there are some.
class GameUIManager : public Engine::Component, public IResizable {
    template <class T> using Handle = Engine::Handle<T>;

public:
    static constexpr float dartHitsTime = 2.283f;            // seconds after a dart sets off
    static constexpr float DartFallsTime = 0.8f;             // from there until it is gone
    static constexpr int BaseSortingForDart = 30500;         // interface parts that stay bright while a dart is aimed …
    static constexpr int BaseSortingForDartTiles = 30010;    // … and what its targets add to their sorting order

    // A level
    void ResetGameUI(const LevelData& levelData, const std::vector<BoostTypes>& boosts);
    void SetActive(bool activate);
    void ClearAssets();

    // Goals
    void SetActiveGoal(GoalDefinitions type, bool active);
    void UpdateGoalValue(GoalDefinitions type, const std::string& value);
    void UpdateGoalValue(GoalDefinitions type, int value);
    void UpdateTime(Extension::TimeSpan span);

    // Score and combo
    void IncreaseScore(int amount);
    void ReduceScore(int amount);
    void UpdateComboCounter(const ComboCounterResult& result, bool includeSound, float volume);
    void PauseComboCounter(bool pause);
    void PauseComboCounterFalldown(bool pause);
    void ResetComboCounter();
    void SetOneMultiplierBack();

    // What slides
    void InterfaceShow();
    void InterfaceHideAll(bool immediately);
    void InterfaceHideGameUI();
    void InterfaceHidePowerUpUI();
    void InterfaceShowPowerUpUI();
    bool GetSettingsShown() const { return settingsShown; }
    bool IsInited() const;
    void ResizeUI() override;

    // Power-ups
    void ShowBombRayBackground();
    void ShowDartBackground(bool show);
    void StartDartEffect(Engine::Transform& tileToDart, bool isTeddyOrShirt);
    void StartShuffleEffect();
    void CompleteShuffleEffect();
    void TriggerSpinCurrencyAnimation(const std::string& amount);

    const Handle<Engine::Camera>& GetMainCam() const { return mainCam; }
    const Handle<Engine::Camera>& GetSpecialCam() const { return specialCam; }
    [[nodiscard]] CommandLibrary::Token UseSpecialCam() { return specialCamUsers.Hold(); }   // draws until the token is released
    Handle<Engine::Transform> GetTimeGoalTransform() const;
    const Handle<Engine::Transform>& GetComboDropletTarget() const { return comboDropletTarget; }
    const Handle<Engine::Transform>& GetLastTileDarted() const { return lastTileDarted; }
    const Handle<ComboCounterView>& GetComboView() const { return comboCounter; }
    const Handle<PossibleMatchIndicator>& GetPossibleMatchIndicator() const { return possibleMatchIndicator; }
    Engine::Vector3 GetSpinCoinTargetPos() const;
    Engine::Vector3 GetScorePlace() const;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override { StartRoutine(ResizeInNextFrame(*this)); }
    void OnDisable() override { DisableAllBombEffects(); }

private:
    Handle<Engine::SceneObject> GetAvailableBombEffect() const;
    void DisableAllBombEffects();
    CommandLibrary::CommandEnumerator FlyDart(Handle<Engine::Transform> tileToDart);

    Handle<InterfaceTransition> uiTransition;
    Handle<Engine::Transform> uiBase, upperUI, lowerUI;
    Handle<Engine::SceneObject> gameUIClickable;   // what takes touches
    Handle<ScoreBehaviour> score;
    Handle<ComboCounterView> comboCounter;
    Handle<PossibleMatchIndicator> possibleMatchIndicator;
    Handle<GoalUI> goalUI;
    Handle<TimedLevelEffect> timedEffect;          // a template
    Handle<GameUiSpinCurrency> spinCurrency;
    Handle<Engine::Camera> mainCam, specialCam;
    Handle<Engine::Transform> comboDropletTarget;

    std::vector<Handle<Engine::SceneObject>> bombEffects;   // as many bombs as can be seen at once
    Handle<Engine::Image> backgroundImageDart;
    std::vector<Handle<Engine::Canvas>> aboveBackgroundDart;
    Handle<Engine::Animator> dartEffect, dartSpeedlines;
    Engine::Vector3 finalDart = {0, 0, 0};                  // where it stops, from the middle of the tile
    Handle<Engine::Animator> shuffleEffect;

    std::vector<Engine::RunningRoutine> bgEffectRoutines;   // of those that are shown
    Handle<Engine::Transform> lastTileDarted;
    CommandLibrary::Holders specialCamUsers;
    bool settingsShown = false;
};

}  // namespace Zuzivaz
}  // namespace Corvex
