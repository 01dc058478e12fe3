#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/scene/Component.h"

namespace Corvex::LNS {

struct LocalNotification {
    std::string title, message;
    Engine::UtcTime fireDate;
};

// Reminders that the device shows while the game is closed. Scheduling them is still to come.
class LocalNotificationHandler : public Engine::Component {
public:
    using Generator = std::function<std::vector<LocalNotification>()>;

    void Register() {}   // with the platform, which asks the player
    void RegisterNotificationFuncs(const Engine::Object& owner, Generator generator) {}
};

}  // namespace Corvex::LNS
