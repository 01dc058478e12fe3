#include "game/content/BackgroundWork.h"

#include "engine/core/Barrier.h"

namespace Corvex {

// Runs `work` on another thread. Afterwards, Step() calls `onEnded` on the main thread, with the exception that `work` has thrown.
void BackgroundWork::Run(std::function<void()> work, Ended onEnded) {
    worker.Run([this, work = std::move(work), onEnded = std::move(onEnded)] {
        std::exception_ptr error;
        try {
            work();
        } catch (...) {
            error = std::current_exception();
        }
        const std::scoped_lock lock(mutex);
        results.push_back({onEnded, error});
    });
}

// Calls the callbacks of all jobs that have ended since the last frame.
void BackgroundWork::Step() {
    if (blocksFrames) worker.Wait();   // tests wait for all jobs, so that each run gives the same result
    std::vector<Result> endedJobs;
    {
        const std::scoped_lock lock(mutex);
        endedJobs.swap(results);
    }
    for (const Result& job : endedJobs) {
        if (job.onEnded) Engine::Guard([&] { job.onEnded(job.error); }, "after work in the background");
    }
}

}  // namespace Corvex
