#pragma once

#include <deque>

#include "engine/platform/WebRequest.h"

namespace Services {

struct CollectorTroubles {
    double delay = 0;           // seconds
    bool isSilent = false;
    int status = 0;             // in place of every answer, if set
    bool losesAnswer = false;   // it takes a box, but the sender never learns it
};

// The maker's analytics collector within this program, for when the settings name no other. It keeps the latest boxes to look
// at.
class Collector {
public:
    static Collector& Get();

    CollectorTroubles troubles;
    std::deque<std::string> boxes;

    Engine::WebAnswer Answer(const Engine::WebRequest& request, const std::string& path);
};

}  // namespace Services
