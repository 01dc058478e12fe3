#include "sdk/common/executor/EngineExecutor.h"

#include "sdk/common/executor/EngineTimerTask.h"

namespace Vantor::CommonSdk {

void EngineExecutor::Run(std::function<void()> work) {
    if (const auto runner = thread.lock()) runner->ExecuteInUpdate(std::move(work));
}

// Runs `work` on the main thread after a delay. Returns a function that cancels it.
std::function<void()> EngineExecutor::RunLater(std::int64_t delayMs, std::function<void()> work) {
    const auto task = std::make_shared<EngineTimerTask>(std::move(work), delayMs, thread);
    task->Start();   // from now on, `thread` keeps the task until it runs
    return [waiting = std::weak_ptr(task)] {
        if (const auto task = waiting.lock()) task->Stop();
    };
}

}  // namespace Vantor::CommonSdk
