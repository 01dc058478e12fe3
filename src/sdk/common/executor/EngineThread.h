#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "sdk/common/executor/ICommonAppBehavior.h"

namespace Vantor::CommonSdk {

class EngineTimerTask;

// Runs actions and timers on the main thread; other threads can add them. Every `framesPerCheck` frames, all pending
// actions run first, in the order in which they were added, and then the timers that are due. Actions and timers that
// are added meanwhile wait until the next time.
class EngineThread {
public:
    static std::shared_ptr<EngineThread> Create(std::shared_ptr<ICommonAppBehavior> app, int framesPerCheck = 1);
    ~EngineThread();

    void ExecuteInUpdate(std::function<void()> action);

private:
    friend class EngineTimerTask;

    // The position of a timer in the queue: `due` is a time of GetRunningTimeMillis(). Timers that are due at the same time
    // run in the order in which they were started.
    struct Place {
        std::int64_t due = 0;
        std::uint64_t number = 0;   // 0 if the timer was never started
        auto operator<=>(const Place&) const = default;
    };

    EngineThread(std::shared_ptr<ICommonAppBehavior> app, int framesPerCheck);

    void Start(const std::shared_ptr<EngineTimerTask>& task);
    void Stop(EngineTimerTask& task);
    bool IsWaiting(const EngineTimerTask& task) const;

    void Update();
    void RunActions();
    void RunTimers();
    std::shared_ptr<EngineTimerTask> TakeDue(std::int64_t now, std::uint64_t newestNumber);

    const std::shared_ptr<ICommonAppBehavior> app;
    Event<>::Token listening = 0;
    const int framesPerCheck;
    int frameCounter = 0;

    mutable std::mutex mutex;   // guards the members below, and `place` of all tasks
    std::vector<std::function<void()>> pendingActions;
    std::map<Place, std::shared_ptr<EngineTimerTask>> timers;
    std::uint64_t lastNumber = 0;   // of the timer that was started last
};

}  // namespace Vantor::CommonSdk
