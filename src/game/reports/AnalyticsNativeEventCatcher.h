#pragma once

#include "engine/scene/Component.h"

namespace Corvex::AnalyticsDataDispatching {

// Reports what the device tells the game: low memory, and which notification the player has tapped to open the game.
class AnalyticsNativeEventCatcher : public Engine::Component {
protected:
    void OnStart() override { StartRoutine(CheckWhenMenuIsLoaded()); }
    void OnFocus(bool hasFocus) override;
    void OnLowMemory() override;

private:
    Engine::Routine CheckWhenMenuIsLoaded();
    Engine::Routine CheckForNotification(bool isOnLaunch);

    bool hasStarted = false;
};

}  // namespace Corvex::AnalyticsDataDispatching
