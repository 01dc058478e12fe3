#pragma once

#include <exception>
#include <functional>
#include <mutex>
#include <vector>

#include "engine/core/Worker.h"

namespace Corvex {

// What would hold up a frame: it is done on a thread of its own, one after the other, and its end is told on the main
// thread.
class BackgroundWork {
public:
    using Ended = std::function<void(std::exception_ptr error)>;

    void Run(std::function<void()> work, Ended ended = {});
    void Step();   // each frame

    // Where frames are stepped by hand, each takes as long as somebody says: it waits for what was begun before.
    static inline bool holdsFrames = false;

private:
    struct Result {
        Ended ended;
        std::exception_ptr error;
    };
    std::mutex mutex;
    std::vector<Result> results;
    Engine::Worker worker;   // ends first
};

}  // namespace Corvex
