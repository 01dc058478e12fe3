#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "sdk/common/executor/ICommonAppBehavior.h"
#include "sdk/common/platform/TimeFunctions.h"

namespace Vantor::CommonSdk {

class EngineTimerTask;

// Runs on the main thread what any thread hands over: in one frame out of so many, first the actions in the order in which
// they came, then the timers that are due. What is handed over or started meanwhile waits for the next time.
class EngineThread {
public:
    static std::shared_ptr<EngineThread> Create(std::shared_ptr<ICommonAppBehavior> app, int framesPerCheck = 1);
    ~EngineThread();

    void ExecuteInUpdate(std::function<void()> action);

private:
    friend class EngineTimerTask;

    // When a timer is due, in milliseconds of `time`; those that are due together run in the order in which they were started.
    struct Place {
        std::int64_t due = 0;
        std::uint64_t number = 0;   // 0: nowhere
        auto operator<=>(const Place&) const = default;
    };

    EngineThread(std::shared_ptr<ICommonAppBehavior> app, int framesPerCheck);

    void Start(const std::shared_ptr<EngineTimerTask>& task);
    void Stop(EngineTimerTask& task);
    bool IsWaiting(const EngineTimerTask& task) const;

    void Update();
    void RunActions();
    void RunTimers();
    std::shared_ptr<EngineTimerTask> TakeDue(std::int64_t now, std::uint64_t lastNumber);

    const std::shared_ptr<ICommonAppBehavior> app;
    Event<>::Token listening = 0;
    const int framesPerCheck;
    int frameCounter = 0;

    mutable std::mutex mutex;   // for all below, and the places that the tasks know
    std::vector<std::function<void()>> pendingActions;
    std::map<Place, std::shared_ptr<EngineTimerTask>> timers;
    std::uint64_t started = 0;
    ForwardTime time;
};

}  // namespace Vantor::CommonSdk
