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
    StepWithTimeout(std::string name, CommandFactory make, double seconds)
        : name(std::move(name)), make(std::move(make)), seconds(seconds) {}

    bool operator()(double& deltaTime) {
        const double available = deltaTime;
        try {
            if (!command) command = make();
            if (!command || command(deltaTime)) return End();
        } catch (const std::exception& error) {
            Engine::Log::Error("{} failed: {}", name, error.what());
            return End();
        }
        const double passed = available / std::max(Engine::Clock::GetScale(), 1.0);   // real time, even if the player fast-forwards
        if (!Popup::PopupManager::GetInstance().IsPlayerBusy()) waited += passed;
        if (waited <= seconds) return false;
        Engine::Log::Error("{} didn't end", name);
        return End();
    }

private:
    bool End() {
        command = nullptr;
        waited = 0;
        return true;
    }

    std::string name;
    CommandFactory make;
    double seconds, waited = 0;
    CommandDelegate command;
};

}  // namespace

CommandDelegate WithTimeout(std::string name, CommandFactory step, double seconds) {
    return StepWithTimeout(std::move(name), std::move(step), seconds);
}

}  // namespace Corvex
