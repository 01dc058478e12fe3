#pragma once

#include <vector>

#include "engine/graphics/Image.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// The lamps around a wheel, which it makes and places itself. They wait, watch and cheer with the player.
class SpinWheelLampsControl : public Engine::Component {
public:
    void ShowIdleAnimation();      // light runs down on both sides, and up again
    void ShowSpinAnimation();      // dark, but for where the jackpot is
    void ShowRewardAnimation();    // every second one, in turns
    void ShowJackpotAnimation();   // once around, then all

    void PassJackpot(float from, float to);   // degrees clockwise from the top: lights what lies between

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    struct Lamp {
        Engine::Handle<Engine::Image> light;
        float brightness = 0;                // to which it fades
        double deltaTime = 0, duration = 0;
    };

    void Play(CommandLibrary::CommandEnumerator pattern);
    CommandLibrary::CommandEnumerator Idle();
    CommandLibrary::CommandEnumerator Reward();
    CommandLibrary::CommandEnumerator Jackpot();
    void Fade(int index, double duration, float brightness);
    void FadeAll(double duration, float brightness);

    Engine::Handle<Engine::SceneObject> lampTemplate;   // with its light as the first child
    int lampCount = 16;
    float radius = 290;

    std::vector<Lamp> lamps;                            // clockwise, from the one right of the top
    Engine::RunningRoutine pattern;
};

}  // namespace Corvex
