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

// Shows how many matches the player can make now, and pulses if there are only a few.
class PossibleMatchIndicator : public Engine::Component {
public:
    static bool IsActiveIn(const Zuzivaz::LevelData& levelData);   // false in levels before the tutorial about this indicator

    void ShowIfUsedIn(const Zuzivaz::LevelData& levelData);
    void SetAmount(const std::string& amount);
    void ShowHighlight(bool highlight, float highLightDelay, Zuzivaz::GameController& gameController);
    void Freeze(bool freeze);

    void Describe(Engine::Fields& fields) override;

private:
    CommandLibrary::CommandEnumerator Highlight(float delay, const Zuzivaz::GameController& gameController);

    Engine::Handle<Engine::Text> possibleMatchText;
    Engine::Handle<Engine::Animator> animator;
    Engine::RunningRoutine highLightRoutine;
    bool isHighlighting = false;   // true as soon as the highlight was requested, even if it starts later
};

}  // namespace Corvex
