#pragma once

#include <functional>

#include "engine/scene/Component.h"
#include "game/words/RewardedVideoType.h"
#include "game/words/TileTypes.h"
#include "game/words/WorldLevelIndex.h"

namespace Engine {
class Button;
}

namespace Corvex {

namespace Zuzivaz {
class PowerUpBase;
}

// Parameters of the tutorials about power-ups.
struct PowerUpFTUE {
    const auto& GetFirst() const { return powerUp; }

    Engine::Handle<Zuzivaz::PowerUpBase> powerUp;
};
struct BombFTUE : PowerUpFTUE {};
struct HintFTUE : PowerUpFTUE {};
struct HighlightBoostFTUE : PowerUpFTUE {};
struct UndoFTUE : PowerUpFTUE {
    WorldLevelIndex levelIndex;
};
struct DartFTUE : PowerUpFTUE {
    Engine::Handle<Engine::Transform> tileToPoint;
};

// Parameters of the tutorial about the offer to continue a lost level.
struct ContinueFTUE {
    const auto& GetFirst() const { return continueButton; }

    Engine::Handle<Engine::Button> continueButton;
    Zuzivaz::SpecialType specialType;
    bool isFree = false;   // the player gets the offer for nothing, but can't decline it
};

struct RewardedVideoFTUE {
    const auto& GetFirst() const { return clickTarget; }

    Engine::Handle<Engine::Button> clickTarget;   // starts the video
    RewardedVideoType rewardedVideoType = RewardedVideoType::FreeHighlightBoost;
};

struct PossibleMatchFTUE {
    const auto& GetFirst() const { return possibleMatchIndicator; }

    Engine::Handle<Engine::SceneObject> possibleMatchIndicator, powerUpPanel;
    std::function<void()> startPowerUpAnimation, stopPowerUpAnimation;
};

}  // namespace Corvex
