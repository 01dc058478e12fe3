#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <thread>

#include "sdk/common/executor/IExecutor.h"

namespace Vantor::CommonSdk {

// Hands an action to an executor once the delay has passed, in real time and whether or not the game draws frames.
class SystemTimerTask {
public:
    SystemTimerTask(std::function<void()> action, std::chrono::milliseconds delay, std::shared_ptr<IExecutor> executor)
        : action(std::move(action)), delay(delay), executor(std::move(executor)) {}

    void Start();   // again from the beginning if it is counting
    void Stop();
    void Close() { Stop(); }
    void SetEnabled(bool enabled) { enabled ? Start() : Stop(); }
    bool IsEnabled() const { return isCounting; }

private:
    void Count(std::stop_token stop);

    const std::function<void()> action;
    const std::chrono::milliseconds delay;
    const std::shared_ptr<IExecutor> executor;
    std::atomic<bool> isCounting = false;
    std::jthread timer;   // the last member: its end waits for the thread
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
