#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"

namespace Corvex::Zuzivaz {

class GameUIManager;

// Shows that the player has won extra time: a meteor flies to the clock, and the number of seconds appears there.
class TimeEffect : public Engine::Component {
public:
    void Prepare(float seconds, GameUIManager& gameUi);   // call this before the animation reaches OnEndReached()
    void OnEndReached();   // called by the animation when the meteor starts to fly

    static std::string DescribeExtraTime(float seconds);   // returns for example "+15s"

    void Describe(Engine::Fields& fields) override;

private:
    CommandLibrary::CommandEnumerator FlyToClock();
    CommandLibrary::CommandEnumerator ShakeClockOnImpact();

    Engine::Handle<Engine::Text> timeText;
    Engine::Handle<Engine::Transform> meteor;
    float timeToTarget = 0;   // seconds

    CommandLibrary::Token cameraUse;   // keeps the effects camera on
    Engine::Vector3 target = {0, 0, 0};
    Engine::Handle<Engine::Transform> clock;
};

// Shown at the start of timed levels: a clock rings in the middle of the screen, and then flies to its place
// among the goals.
class TimedLevelEffect : public Engine::Component {
public:
    void SetTimer(Engine::Handle<Engine::Transform> newTimer);   // starts the animation
    void TimerImpact();

    void Describe(Engine::Fields& fields) override;

private:
    CommandLibrary::CommandEnumerator FlyToTimer();

    Engine::Handle<Engine::Transform> clock;
    Engine::Handle<Engine::Transform> timer;
};

}  // namespace Corvex::Zuzivaz
