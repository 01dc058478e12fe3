#pragma once

#include <functional>

#include "engine/scene/Component.h"
#include "game/words/RewardedVideoType.h"
#include "game/words/WorldLevelIndex.h"

namespace Engine {
class Button;
class LayoutGroup;
}

namespace Corvex {

namespace Zuzivaz {
class PowerUpBase;
class PowerUpManager;
}

// What the tutorials of power-ups are given when they start. Running them is still to come.
struct PowerUpFTUE {
    Engine::Handle<Engine::LayoutGroup> layoutGroup;   // of the bar
};

struct BombFTUE : PowerUpFTUE {
    Engine::Handle<Zuzivaz::PowerUpBase> bombButton;
};

struct HintFTUE : PowerUpFTUE {
    Engine::Handle<Zuzivaz::PowerUpBase> hintButton, shuffleButton, undoButton;
};

struct UndoFTUE : PowerUpFTUE {
    Engine::Handle<Zuzivaz::PowerUpBase> undoButton;
    WorldLevelIndex levelIndex;
};

struct DartFTUE : PowerUpFTUE {
    Engine::Handle<Zuzivaz::PowerUpBase> dartButton;
    WorldLevelIndex levelIndex;
    Engine::Handle<Engine::Transform> tileToPoint;
    Engine::Handle<Zuzivaz::PowerUpManager> powerupManager;
};

struct HighlightBoostFTUE {
    Engine::Handle<Engine::Button> boost;
};

struct RewardedVideoFTUE {
    Engine::Handle<Engine::Button> clickTarget;
    RewardedVideoType rewardedVideoType = RewardedVideoType::FreeHighlightBoost;
};

struct PossibleMatchFTUE {
    Engine::Handle<Engine::SceneObject> possibleMatchIndicator, powerUpPanel;
    std::function<void()> onShowPowerUpPanel, onFTUEDone;
};

}  // namespace Corvex
