#pragma once

#include "sdk/common/executor/EngineThread.h"
#include "sdk/common/executor/IExecutor.h"

namespace Vantor::CommonSdk {

// The executor of all SDKs. It runs everything on the main thread, in a later frame. The pointer to the
// thread is weak, because the thread owns the waiting work, which often owns this executor.
class EngineExecutor : public IExecutor {
public:
    explicit EngineExecutor(std::weak_ptr<EngineThread> thread) : thread(std::move(thread)) {}

    void Run(std::function<void()> work) override;
    std::function<void()> RunLater(std::int64_t delayMs, std::function<void()> work) override;

private:
    const std::weak_ptr<EngineThread> thread;
};

}  // namespace Vantor::CommonSdk
