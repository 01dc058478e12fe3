#pragma once

#include "engine/scene/Component.h"

namespace Corvex::AnalyticsDataDispatching {

// Tells analytics what the device tells the game: which notification has brought the player, at the start and whenever he comes
// back, and when memory runs short.
class AnalyticsNativeEventCatcher : public Engine::Component {
protected:
    void OnStart() override { StartRoutine(CheckOnceMenuIsThere()); }
    void OnFocus(bool hasFocus) override;
    void OnLowMemory() override;

private:
    Engine::Routine CheckOnceMenuIsThere();
    Engine::Routine CheckForNotification(bool isOnLaunch);

    bool hasStarted = false;
};

}  // namespace Corvex::AnalyticsDataDispatching
