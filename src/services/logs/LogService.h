#pragma once

#include <deque>

#include "engine/core/Json.h"
#include "engine/platform/WebRequest.h"

namespace Services {

// A built-in log service, used if the settings name no other. It keeps the latest batches, so that tests and developers can
// look at them. It can also simulate errors and delays.
class LogService {
public:
    static LogService& Get();

    int status = 200;
    double delay = 0;        // seconds
    bool isSilent = false;   // if set, there is no answer

    std::deque<Engine::Json> batches;   // each is {"context": {…}, "logs": […]}

    Engine::WebAnswer Answer(const Engine::WebRequest& request, const std::string& path);
};

}  // namespace Services
