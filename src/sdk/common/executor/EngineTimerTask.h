#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "sdk/common/executor/EngineThread.h"

namespace Vantor::CommonSdk {

// An action that runs on the main thread after a delay, once for each Start(). If the task is already waiting, Start()
// restarts the delay. Tasks must be created with std::make_shared.
class EngineTimerTask : public std::enable_shared_from_this<EngineTimerTask> {
public:
    EngineTimerTask(std::function<void()> action, std::int64_t delayMs, std::weak_ptr<EngineThread> thread);

    void Start();
    void Stop();
    void Close() { Stop(); }
    void SetEnabled(bool enabled) { enabled ? Start() : Stop(); }
    bool IsEnabled() const;   // true while the task waits for its delay

private:
    friend class EngineThread;

    const std::function<void()> action;
    const std::int64_t delayMs;
    const std::weak_ptr<EngineThread> thread;
    EngineThread::Place place;   // managed by EngineThread
};

}  // namespace Vantor::CommonSdk
