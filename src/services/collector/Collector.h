#pragma once

#include <deque>

#include "services/Troubles.h"

namespace Services {

// A built-in analytics collector, used if the settings name no other. It keeps the latest messages of players who allow
// analytics, so that tests and developers can look at them.
class Collector {
public:
    static Collector& Get();

    Troubles simulatedTroubles;
    std::deque<std::string> boxes;   // Avro messages, as they arrived

    Engine::WebAnswer Answer(const Engine::WebRequest& request, const std::string& path);
};

}  // namespace Services
