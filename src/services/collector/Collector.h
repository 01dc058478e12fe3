#pragma once

#include <deque>

#include "services/Troubles.h"

namespace Services {

// The maker's analytics collector within this program, for when the settings name no other. It keeps the latest boxes to look
// at, of players who allow that.
class Collector {
public:
    static Collector& Get();

    Troubles troubles;
    std::deque<std::string> boxes;

    Engine::WebAnswer Answer(const Engine::WebRequest& request, const std::string& path);
};

}  // namespace Services
