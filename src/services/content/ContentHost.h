#pragma once

#include <string>

#include "engine/platform/WebRequest.h"

namespace Services {

// The host of content packages within this program, for when the settings name no other: it hands out the files that the
// build has laid into the folder "packages", as any plain web server would.
class ContentHost {
public:
    static Engine::WebAnswer Answer(const Engine::WebRequest& request, const std::string& path);
};

}  // namespace Services
