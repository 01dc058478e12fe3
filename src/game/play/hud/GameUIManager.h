#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/graphics/Camera.h"
#include "game/board/model/BoostTypes.h"
#include "game/foundation/extensions/DateTimeExtension.h"

namespace Corvex::Zuzivaz {

class GameController;
class LevelData;
struct ComboCounterResult;

enum class GoalDefinitions { Tiles, Teddy, Gold, Timed, Trunk };

class ComboCounterView : public Engine::Component {
public:
    void PlayPossibleAnimation(std::function<void()> callback) { if (callback) callback(); }
};

class PossibleMatchIndicator : public Engine::Component {
public:
    void SetAmount(const std::string& amount) {}
    void ShowHighlight(bool highlight, float highLightDelay, GameController& gameController) {}
    void Freeze(bool freeze) {}
};

class GameUIManager;

// Seconds that fly to the clock.
class TimeEffect : public Engine::Component {
public:
    void SetTime(float seconds, GameUIManager& gameUi) {}
};

// The interface around the board. It is still to come: this is what a running level tells it.
class GameUIManager : public Engine::Component {
public:
    static constexpr float dartHitsTime = 2.283f;
    static constexpr float DartFallsTime = 0.8f;
    static constexpr int BaseSortingForDartTiles = 30010;

    void SetActive(bool activate) { GetObject().SetActive(activate); }
    void ResetGameUI(const LevelData& levelData, const std::vector<BoostTypes>& boosts) {}
    void ClearAssets() {}

    void SetActiveGoal(GoalDefinitions type, bool active) {}
    void UpdateGoalValue(GoalDefinitions type, const std::string& value) {}
    void UpdateGoalValue(GoalDefinitions type, int value) {}
    void UpdateTime(Extension::TimeSpan span) {}
    void IncreaseScore(int amount) {}
    void ReduceScore(int amount) {}

    void PauseComboCounter(bool pause) {}
    void PauseComboCounterFalldown(bool pause) {}
    void UpdateComboCounter(const ComboCounterResult& result, bool includeSound, float volume) {}
    void ResetComboCounter() {}

    void InterfaceShow() { settingsShown = true; }
    void InterfaceHideAll(bool immediately) { settingsShown = false; }
    void InterfaceHideGameUI() {}
    bool GetSettingsShown() const { return settingsShown; }

    void ShowBombRayBackground() {}
    void ShowDartBackground(bool show) {}
    void StartDartEffect(Engine::Transform& tileToDart, bool isTeddyOrShirt) {}
    void StartShuffleEffect() {}
    void CompleteShuffleEffect() {}

    const Engine::Handle<Engine::Camera>& GetMainCam() const { return mainCam; }
    const Engine::Handle<Engine::Camera>& GetSpecialCam() const { return specialCam; }
    const Engine::Handle<Engine::Transform>& GetComboDropletTarget() const { return comboDropletTarget; }
    const Engine::Handle<ComboCounterView>& GetComboView() const { return comboView; }
    const Engine::Handle<PossibleMatchIndicator>& GetPossibleMatchIndicator() const { return possibleMatchIndicator; }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Camera> mainCam, specialCam;
    Engine::Handle<Engine::Transform> comboDropletTarget;
    Engine::Handle<ComboCounterView> comboView;
    Engine::Handle<PossibleMatchIndicator> possibleMatchIndicator;
    bool settingsShown = false;
};

}  // namespace Corvex::Zuzivaz
