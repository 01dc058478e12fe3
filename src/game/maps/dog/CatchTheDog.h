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

// The dog, which sits on a level's button and jumps from level to level. A speech bubble shows how much time is left to reach it.
class CatchTheDog : public Engine::Component {
public:
    CommandLibrary::CommandEnumerator MoveTo(LevelMapBehaviour& map, int levelIndex, bool force);   // `force`: without jumping
    double GetMoveToTime(int levelIndex) const;   // duration of MoveTo() in whole seconds

    Engine::Event<> timeOver;                     // called in every frame after the time is over, until the dog is removed

    struct Countdown {
        std::string timeLeft;
        float passedShare = 0;                    // share of the time, from 0 to 1
        bool isOver = false;
    };
    static std::optional<Countdown> GetCountdown();   // empty if no challenge is running
    static void Explain();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    bool IsOnTheLeft() const;                     // whether the dog is in the left half of the map
    void PlaceBubble(const LevelMapBehaviour& map);
    void MoveBubble(Engine::Vector3 position);
    bool HidesNumber(const LevelMapBehaviour& map) const;   // whether the bubble covers the number of a level

    Engine::Handle<Engine::Text> timeLeftText;
    Engine::Handle<Engine::Animator> maxAnimator;                  // Max is the dog
    Engine::Handle<Engine::SpriteRenderer> maxImage, textBubble;
    Engine::Handle<Engine::Button> button;

    int currentIndex = 0;
    bool isMoving = false;
};

}  // namespace Corvex
