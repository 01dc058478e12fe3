#pragma once

#include <exception>
#include <functional>
#include <mutex>
#include <vector>

#include "engine/core/Worker.h"

namespace Corvex {

// Runs slow work on a background thread, one job after another. When a job has ended, its callback is called on the main thread.
class BackgroundWork {
public:
    using Ended = std::function<void(std::exception_ptr error)>;

    void Run(std::function<void()> work, Ended onEnded = {});
    void Step();   // call this in every frame

    // If true, Step() waits for all jobs. Tests and tools use this to get the same result in the same frame every time.
    static inline bool blocksFrames = false;

private:
    struct Result {
        Ended onEnded;
        std::exception_ptr error;
    };
    std::mutex mutex;
    std::vector<Result> results;
    Engine::Worker worker;   // last member, so that its thread ends before the other members are destroyed
};

}  // namespace Corvex
