#pragma once

#include <string>

#include "engine/platform/WebRequest.h"

namespace Services {

// A built-in web server for content packages, used if the settings name no other host. It serves the files in the build's
// folder "packages".
class ContentHost {
public:
    static Engine::WebAnswer Answer(const Engine::WebRequest& request, const std::string& path);
};

}  // namespace Services
