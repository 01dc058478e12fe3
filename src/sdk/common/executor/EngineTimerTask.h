#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "sdk/common/executor/EngineThread.h"

namespace Vantor::CommonSdk {

// An action that the main thread runs once its delay has passed, once for each start. Starting it again while it waits
// sets the delay back to its beginning. It lives in a shared pointer, which the thread holds while it waits.
class EngineTimerTask : public std::enable_shared_from_this<EngineTimerTask> {
public:
    EngineTimerTask(std::function<void()> action, std::int64_t delayMs, std::weak_ptr<EngineThread> thread);

    void Start();
    void Stop();
    void Close() { Stop(); }
    void SetEnabled(bool enabled) { enabled ? Start() : Stop(); }
    bool IsEnabled() const;   // it waits

private:
    friend class EngineThread;

    const std::function<void()> action;
    const std::int64_t delayMs;
    const std::weak_ptr<EngineThread> thread;
    EngineThread::Place place;   // the thread's
};

}  // namespace Vantor::CommonSdk
