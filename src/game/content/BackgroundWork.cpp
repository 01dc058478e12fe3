#include "game/content/BackgroundWork.h"

#include "engine/core/Barrier.h"

namespace Corvex {

void BackgroundWork::Run(std::function<void()> work, Ended ended) {
    worker.Run([this, work = std::move(work), ended = std::move(ended)] {
        std::exception_ptr error;
        try {
            work();
        } catch (...) {
            error = std::current_exception();
        }
        const std::scoped_lock lock(mutex);
        results.push_back({ended, error});
    });
}

void BackgroundWork::Step() {
    if (blocksFrames) worker.Wait();
    std::vector<Result> now;
    {
        const std::scoped_lock lock(mutex);
        now.swap(results);
    }
    for (const Result& result : now) {
        if (result.ended) Engine::Guard([&] { result.ended(result.error); }, "after work in the background");
    }
}

}  // namespace Corvex
