#pragma once

#include "engine/platform/WebRequest.h"

namespace Services {

// Simulates problems of one of our services, for tests and for developers who want to see how the game reacts.
struct Troubles {
    double delay = 0.3;       // seconds
    bool isSilent = false;    // if set, there is no answer
    int status = 0;           // if set, every request is answered with this HTTP status
    bool isGarbled = false;   // if set, the second half of the answer is missing
    bool isLost = false;      // if set, the request is processed, but the connection breaks before the answer arrives

    // Answers a request with the result of `work`, as far as the simulated problems allow. `work` isn't called if `isSilent` or
    // `status` is set.
    template <class Work>
    Engine::WebAnswer Answer(Work work) const {
        constexpr double never = 1e9;   // seconds
        if (isSilent) return {.delay = never};
        if (status != 0) return {.status = status, .delay = delay};
        Engine::WebAnswer answer = work();
        answer.delay = delay;
        if (isLost) answer.isCut = true;   // the connection breaks before the answer arrives
        if (isGarbled) answer.body.resize(answer.body.size() / 2);
        return answer;
    }
};

}  // namespace Services
