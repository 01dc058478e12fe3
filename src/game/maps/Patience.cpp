#include "game/maps/Patience.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandFactory;

namespace {

class PatientStep {
public:
    PatientStep(std::string name, CommandFactory make, double seconds)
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
        const double passed = available / std::max(Engine::Clock::GetScale(), 1.0);   // also if he is in a hurry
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

CommandDelegate WithPatience(std::string name, CommandFactory step, double seconds) {
    return PatientStep(std::move(name), std::move(step), seconds);
}

}  // namespace Corvex
