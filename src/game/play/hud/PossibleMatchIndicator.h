#pragma once

#include <string>

#include "engine/animation/Animator.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

namespace Zuzivaz {
class GameController;
class LevelData;
}  // namespace Zuzivaz

// Shows how many pairs the board still offers, and pulses when that are few.
class PossibleMatchIndicator : public Engine::Component {
public:
    static bool IsActiveIn(const Zuzivaz::LevelData& levelData);   // from when its tutorial has told of it

    void SetPosition(const Zuzivaz::LevelData& levelData);
    void SetAmount(const std::string& amount);
    void ShowHighlight(bool highlight, float highLightDelay, Zuzivaz::GameController& gameController);
    void Freeze(bool freeze);

    void Describe(Engine::Fields& fields) override;

private:
    CommandLibrary::CommandEnumerator Highlight(float delay, const Zuzivaz::GameController& gameController);

    Engine::Handle<Engine::Text> possibleMatchText;
    Engine::Handle<Engine::Animator> animator;
    Engine::RunningRoutine highLightRoutine;
    bool isHighlighting = false;   // or about to
};

}  // namespace Corvex
