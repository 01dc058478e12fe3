#include "sdk/common/executor/EngineThread.h"

#include <algorithm>
#include <limits>

#include "engine/core/Clock.h"
#include "sdk/common/executor/EngineTimerTask.h"
#include "sdk/common/executor/Errors.h"
#include "sdk/common/logging/Logger.h"

namespace Vantor::CommonSdk {
namespace {

const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Executor.EngineThread");

constexpr std::int64_t never = std::numeric_limits<std::int64_t>::max();

std::int64_t GetDueTime(std::int64_t now, std::int64_t delayMs) {
    std::int64_t due = 0;
    const bool isTooFar = __builtin_add_overflow(now, delayMs, &due);
    return isTooFar || due < 0 ? never : due;
}

void RunLogged(const std::function<void()>& action, const std::string& what) {
    try {
        action();
    } catch (...) {
        const auto error = std::current_exception();
        log.Error(error, "Error executing " + what + ": " + GetMessage(error));
    }
}

}  // namespace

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

void EngineThread::Start(const std::shared_ptr<EngineTimerTask>& task) {
    std::scoped_lock lock(mutex);
    timers.erase(task->place);
    task->place = {GetDueTime(time.Follow(Engine::Clock::GetUnixMilliseconds()), task->delayMs), ++started};
    timers.emplace(task->place, task);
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

void EngineThread::Update() {
    frameCounter = (frameCounter + 1) % framesPerCheck;
    if (frameCounter != 0) return;
    RunActions();
    RunTimers();
}

void EngineThread::RunActions() {
    std::vector<std::function<void()>> actions;
    {
        std::scoped_lock lock(mutex);
        actions.swap(pendingActions);
    }
    for (auto& action : actions) RunLogged(action, "an asynchronous action");
}

void EngineThread::RunTimers() {
    std::uint64_t lastNumber;
    std::int64_t now;
    {
        std::scoped_lock lock(mutex);
        if (timers.empty()) return;
        lastNumber = started;
        now = time.Follow(Engine::Clock::GetUnixMilliseconds());
    }
    while (const auto task = TakeDue(now, lastNumber)) RunLogged(task->action, "a EngineTimerTask");
}

std::shared_ptr<EngineTimerTask> EngineThread::TakeDue(std::int64_t now, std::uint64_t lastNumber) {
    std::scoped_lock lock(mutex);
    for (auto at = timers.begin(); at != timers.end() && at->first.due < now; ++at) {
        if (at->first.number <= lastNumber) return timers.extract(at).mapped();
    }
    return nullptr;
}

}  // namespace Vantor::CommonSdk
