#include "sdk/common/executor/EngineThread.h"

#include <algorithm>
#include <limits>

#include "sdk/common/executor/EngineTimerTask.h"
#include "sdk/common/executor/Errors.h"
#include "sdk/common/logging/Logger.h"
#include "sdk/common/platform/TimeFunctions.h"

namespace Vantor::CommonSdk {
namespace {

const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Executor.EngineThread");

constexpr std::int64_t never = std::numeric_limits<std::int64_t>::max();

std::int64_t GetDueTime(std::int64_t now, std::int64_t delayMs) {
    std::int64_t due = 0;
    const bool isTooFar = __builtin_add_overflow(now, delayMs, &due);
    return isTooFar ? never : due;
}

// Runs an action of the SDKs. If it throws, logs the error, so that the other actions still run.
void RunLogged(const std::function<void()>& action, const std::string& what) {
    try {
        action();
    } catch (...) {
        const auto error = std::current_exception();
        log.Error(error, "Error executing " + what + ": " + GetMessage(error));
    }
}

}  // namespace

// Creates an object that runs actions and timers on the main thread. It does so in every frame of the game, or only in every second
// one if `framesPerCheck` is 2.
std::shared_ptr<EngineThread> EngineThread::Create(std::shared_ptr<ICommonAppBehavior> app, int framesPerCheck) {
    const std::shared_ptr<EngineThread> thread(new EngineThread(std::move(app), framesPerCheck));
    thread->listening = thread->app->onUpdate.Add([listener = std::weak_ptr(thread)] {
        if (const auto thread = listener.lock()) thread->Update();   // `thread` must stay alive until Update() has ended
    });
    return thread;
}

EngineThread::EngineThread(std::shared_ptr<ICommonAppBehavior> app, int framesPerCheck)
    : app(std::move(app)), framesPerCheck(std::max(framesPerCheck, 1)) {}

EngineThread::~EngineThread() { app->onUpdate.Remove(listening); }

void EngineThread::ExecuteInUpdate(std::function<void()> action) {
    if (!action) return;
    std::scoped_lock lock(mutex);
    pendingActions.push_back(std::move(action));
}

// Starts a timer, which runs an action after a delay. If the timer is already waiting, its delay starts again.
void EngineThread::Start(const std::shared_ptr<EngineTimerTask>& task) {
    std::scoped_lock lock(mutex);
    timers.erase(task->place);   // does nothing if the timer isn't waiting
    ++lastNumber;   // timers that are due at the same time run in the order of their numbers
    task->place = {.due = GetDueTime(GetRunningTimeMillis(), task->delayMs), .number = lastNumber};
    timers.emplace(task->place, task);   // the map is sorted by `place`, so the timer that is due next comes first
}

void EngineThread::Stop(EngineTimerTask& task) {
    decltype(timers)::node_type stopped;   // destroyed after `lock`, because the destructor of the task may call this class again
    std::scoped_lock lock(mutex);
    stopped = timers.extract(task.place);
}

bool EngineThread::IsWaiting(const EngineTimerTask& task) const {
    std::scoped_lock lock(mutex);
    return timers.contains(task.place);
}

// Runs the actions and timers of the SDKs. This function is called in each frame of the game. But if `framesPerCheck` is 2, for
// example, it only does its work in every second frame.
void EngineThread::Update() {
    frameCounter = (frameCounter + 1) % framesPerCheck;
    if (frameCounter != 0) return;
    RunActions();
    RunTimers();
}

// Runs all actions that were added since the last time. If an action adds another one, that runs the next time.
void EngineThread::RunActions() {
    std::vector<std::function<void()>> actions;
    {
        std::scoped_lock lock(mutex);
        actions.swap(pendingActions);
    }
    for (auto& action : actions) RunLogged(action, "an asynchronous action");
}

// A timer runs an action after some time. This function is called regularly, and runs the actions of all timers whose time is over.
// An action can start another timer. That one has to wait until the next call, even if it has no delay. Otherwise, this function
// might never end.
void EngineThread::RunTimers() {
    std::unique_lock lock(mutex);   // other threads can start and stop timers
    if (timers.empty()) return;
    const std::uint64_t newestNumber = lastNumber;   // timers that are started after this have higher numbers
    lock.unlock();   // TakeDue() locks the mutex again
    const std::int64_t now = GetRunningTimeMillis();
    while (const auto task = TakeDue(now, newestNumber)) RunLogged(task->action, "a EngineTimerTask");
}

// Returns the next timer whose time is over, and removes it from the list. RunTimers() calls this again and again, and runs the
// timers, until the result is null.
//
// Timers are numbered in the order in which they were started. `newestNumber` is the last number before RunTimers() began. Timers
// that were started after that must wait until the next frame, even if they have no delay. Otherwise, a timer that always starts
// another one would never let this frame end.
std::shared_ptr<EngineTimerTask> EngineThread::TakeDue(std::int64_t now, std::uint64_t newestNumber) {
    std::scoped_lock lock(mutex);
    for (auto timer = timers.begin(); timer != timers.end(); ++timer) {   // sorted by the time when they are due
        const Place& place = timer->first;
        const bool isDue = place.due < now;   // if they are equal, a part of the last millisecond may be missing
        if (!isDue) return nullptr;           // the other timers are due even later
        const bool mustWait = place.number > newestNumber;
        if (!mustWait) return timers.extract(timer).mapped();
    }
    return nullptr;
}

}  // namespace Vantor::CommonSdk
