#pragma once

#include <deque>

#include "engine/core/Json.h"
#include "services/Troubles.h"

namespace Services {

// A built-in log service, used if the settings name no other. It keeps the latest batches, so that tests and developers can
// look at them.
class LogService {
public:
    static LogService& Get();

    Troubles simulatedTroubles;
    std::deque<Engine::Json> batches;   // each is {"context": {…}, "logs": […]}

    Engine::WebAnswer Answer(const Engine::WebRequest& request, const std::string& path);
};

}  // namespace Services
