#pragma once

#include <deque>

#include "engine/core/Json.h"
#include "engine/platform/WebRequest.h"

namespace Services {

// The maker's log service within this program, for when the settings name no other. It takes batches, keeps the latest to
// look at, and can be as slow, silent or ill as a real one.
class LogService {
public:
    static LogService& Get();

    int status = 200;
    double delay = 0;        // seconds
    bool isSilent = false;

    std::deque<Engine::Json> batches;   // that it took: {"context": {…}, "logs": […]}

    Engine::WebAnswer Answer(const Engine::WebRequest& request, const std::string& path);
};

}  // namespace Services
