#pragma once

#include <vector>

#include "engine/graphics/Image.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// The lamps around a wheel. This component creates them, and has a light pattern for each phase of a spin.
class SpinWheelLampsControl : public Engine::Component {
public:
    void ShowIdleAnimation();      // lights run down on both sides, and up again
    void ShowSpinAnimation();      // all lamps are off, except near the jackpot: see LightArc()
    void ShowRewardAnimation();    // odd and even lamps blink in turn
    void ShowJackpotAnimation();   // a light runs around the wheel once, then all lamps blink

    // Lights the lamps between two angles for a moment. Call this for each part of the circle that the jackpot has just passed. The
    // angles are in degrees, clockwise from the top.
    void LightArc(float from, float to);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    struct Lamp {
        Engine::Handle<Engine::Image> light;
        float targetBrightness = 0;   // at the end of the fade
        double timePassed = 0, duration = 0;   // of the fade, in seconds
    };

    void Play(CommandLibrary::CommandEnumerator pattern);
    CommandLibrary::CommandEnumerator Idle();
    CommandLibrary::CommandEnumerator Reward();
    CommandLibrary::CommandEnumerator Jackpot();
    void Fade(int index, double duration, float brightness);
    void FadeAll(double duration, float brightness);

    Engine::Handle<Engine::SceneObject> lampTemplate;   // its first child is the light
    int lampCount = 16;
    float radius = 290;

    std::vector<Lamp> lamps;   // clockwise; the first lamp is to the right of the top
    Engine::RunningRoutine pattern;
};

}  // namespace Corvex
