#pragma once

#include <optional>
#include <string>

#include "engine/animation/Animator.h"
#include "engine/core/Event.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

class LevelMapBehaviour;

// The dog on a level's button. It jumps from level to level, and a bubble beside it counts down the time that is left to
// reach it.
class CatchTheDog : public Engine::Component {
public:
    CommandLibrary::CommandEnumerator MoveTo(LevelMapBehaviour& map, int levelIndex, bool force);   // at once if forced
    double GetMoveToTime(int levelIndex) const;   // whole seconds

    Engine::Event<> timeOver;                     // each frame until it has gone

    struct Countdown {
        std::string timeLeft;
        float passed = 0;                         // 0 to 1
        bool isOver = false;
    };
    static std::optional<Countdown> GetCountdown();   // of the running challenge
    static void Explain();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    bool IsOnTheLeft() const;                     // of the map
    void PlaceBubble();

    Engine::Handle<Engine::Text> timeLeftText;
    Engine::Handle<Engine::Animator> maxAnimator;
    Engine::Handle<Engine::SpriteRenderer> maxImage, textBubble;
    Engine::Handle<Engine::Button> button;

    int currentIndex = 0;
    bool isMoving = false;
};

}  // namespace Corvex
