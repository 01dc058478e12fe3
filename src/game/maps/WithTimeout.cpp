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

    // The map shows the results of a level in steps, for example one animation after another. This is called in each frame until it
    // returns true. Then the next step follows. A step that has failed or takes too long also ends, so that the map never hangs.
    // `deltaTime` is the duration of the frame. The step takes what it needs from it, and leaves the rest for the next step.
    bool operator()(double& deltaTime) {
        const double frameSeconds = deltaTime;
        const bool hasEnded = RunFrame(deltaTime) || IsTimeUp(frameSeconds);
        if (hasEnded) {   // get ready for another run of the same step
            step = nullptr;
            secondsWaited = 0;
        }
        return hasEnded;
    }

private:
    // Returns true if the step has ended or failed.
    bool RunFrame(double& deltaTime) {
        try {
            if (!step) step = makeStep();
            const bool hasNothingToDo = !step;
            return hasNothingToDo || step(deltaTime);
        } catch (const std::exception& error) {
            Engine::Log::Error("{} failed: {}", name, error.what());
            return true;
        }
    }

    // Adds a frame to the time that the step has taken. Returns true if this is too long.
    bool IsTimeUp(double frameSeconds) {
        // While the player fast-forwards the game, frames seem longer than they are. The timeout counts the real time.
        const double realSeconds = frameSeconds / std::max(Engine::Clock::GetScale(), 1.0);
        const bool isWaitingForPlayer = Popup::PopupManager::GetInstance().IsPlayerBusy();   // for example, they read a popup
        if (!isWaitingForPlayer) secondsWaited += realSeconds;
        if (secondsWaited <= maxSeconds) return false;
        Engine::Log::Error("{} didn't end", name);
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
