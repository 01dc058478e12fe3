#pragma once

#include "engine/platform/WebRequest.h"

namespace Services {

// What goes wrong at one of the maker's services, for tests and for people who want to see what the game makes of it.
struct Troubles {
    double delay = 0.3;      // seconds
    bool isSilent = false;
    int status = 0;          // in place of every answer, if set
    bool isGarbled = false;
    bool isLost = false;     // it does what it is asked, but the sender never learns it

    // The answer that arrives in place of `work`'s, which isn't done if the service is down.
    template <class Work>
    Engine::WebAnswer Spoil(Work work) const {
        if (isSilent) return {.delay = 1e9};
        if (status != 0) return {.status = status, .delay = delay};
        Engine::WebAnswer answer = work();
        answer.delay = delay;
        answer.isCut |= isLost;
        if (isGarbled) answer.body.resize(answer.body.size() / 2);
        return answer;
    }
};

}  // namespace Services
