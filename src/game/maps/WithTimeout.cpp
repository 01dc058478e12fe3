#include "game/maps/WithTimeout.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandFactory;

namespace {

class StepWithTimeout {
public:
    StepWithTimeout(std::string name, CommandFactory makeStep, double maxSeconds)
        : name(std::move(name)), makeStep(std::move(makeStep)), maxSeconds(maxSeconds) {}

    // Runs one frame of a step, for example of an animation. Returns true when the step is over, even if it has failed or taken too
    // long, so that the next step can follow. The step takes the seconds that it needs from `deltaTime`.
    bool operator()(double& deltaTime) {
        const double frameSeconds = deltaTime;
        try {
            if (!step) step = makeStep();
            const bool hasEnded = !step || step(deltaTime);   // there is no step if makeStep() had nothing to do
            if (hasEnded) return End();                       // always returns true
        } catch (const std::exception& error) {
            Engine::Log::Error("{} failed: {}", name, error.what());
            return End();
        }
        // The timeout counts real time. While the player fast-forwards, frames seem longer than they are.
        const double realSeconds = frameSeconds / std::max(Engine::Clock::GetScale(), 1.0);
        const bool isTimeoutPaused = Popup::PopupManager::GetInstance().IsPlayerBusy();   // for example with a popup
        if (!isTimeoutPaused) secondsWaited += realSeconds;
        if (secondsWaited <= maxSeconds) return false;
        Engine::Log::Error("{} didn't end", name);
        return End();
    }

private:
    bool End() {
        step = nullptr;
        secondsWaited = 0;
        return true;
    }

    std::string name;
    CommandFactory makeStep;
    double maxSeconds, secondsWaited = 0;
    CommandDelegate step;
};

}  // namespace

CommandDelegate WithTimeout(std::string name, CommandFactory step, double seconds) {
    return StepWithTimeout(std::move(name), std::move(step), seconds);
}

}  // namespace Corvex
