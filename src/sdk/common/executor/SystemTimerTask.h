#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <thread>

#include "sdk/common/executor/IExecutor.h"

namespace Vantor::CommonSdk {

// Runs an action on an executor after a delay in real time. The delay has its own thread, so it also ends if the game
// draws no frames.
class SystemTimerTask {
public:
    SystemTimerTask(std::function<void()> action, std::chrono::milliseconds delay, std::shared_ptr<IExecutor> executor)
        : action(std::move(action)), delay(delay), executor(std::move(executor)) {}

    void Start();   // restarts the delay if it is running
    void Stop();
    void Close() { Stop(); }
    void SetEnabled(bool enabled) { enabled ? Start() : Stop(); }
    bool IsEnabled() const { return isCounting; }

private:
    void WaitAndExecute(std::stop_token stop);

    const std::function<void()> action;
    const std::chrono::milliseconds delay;
    const std::shared_ptr<IExecutor> executor;
    std::atomic<bool> isCounting = false;
    std::jthread timer;   // must be the last member, because its destructor waits for the thread, which uses the other members
};

class SystemTimerTaskFactory {
public:
    explicit SystemTimerTaskFactory(std::shared_ptr<IExecutor> executor) : executor(std::move(executor)) {}

    template <class F>
    auto Create(std::int64_t delayMs, F action) const {
        return executor->Execute(delayMs, std::move(action));
    }

private:
    const std::shared_ptr<IExecutor> executor;
};

}  // namespace Vantor::CommonSdk
