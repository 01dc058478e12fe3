#pragma once

#include <functional>

#include "engine/scene/Component.h"

namespace Services {

// Calls functions in the same way as the SDKs of partners: later, or on another thread.
class PartnerClock : public Engine::Component {
public:
    // Calls `act` later on the main thread, even if the game's time stands still.
    static void CallLater(double seconds, std::function<void()> act);
    static void CallOnOtherThreadAndWait(const std::function<void()>& call);

private:
    Engine::Routine Wait(double seconds, std::function<void()> act);
};

}  // namespace Services
