#pragma once

#include "engine/platform/WebRequest.h"

namespace Services {

// Simulates problems of one of our services, for tests and for developers who want to see how the game reacts.
struct Troubles {
    double delay = 0.3;       // seconds
    bool isSilent = false;    // if set, there is no answer
    int status = 0;           // if set, every request is answered with this HTTP status
    bool isGarbled = false;   // if set, the second half of the answer is missing

    // The game's servers are only simulated. They answer their requests through this function: `work` handles the request and
    // returns the answer. Tests can simulate problems, which replace the answer or damage it.
    template <class Work>
    Engine::WebAnswer Answer(Work work) const {
        constexpr double never = 1e9;   // seconds
        if (isSilent) return {.delay = never};
        if (status != 0) return {.status = status, .delay = delay};
        Engine::WebAnswer answer = work();
        answer.delay = delay;
        if (isGarbled) answer.body.resize(answer.body.size() / 2);   // the second half is missing
        return answer;
    }
};

}  // namespace Services
