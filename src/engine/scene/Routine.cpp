#include "engine/scene/Routine.h"

#include "engine/core/Barrier.h"
#include "engine/core/Clock.h"

namespace Engine {

std::suspend_always Routine::promise_type::await_transform(NextFrame) {
    wait = Wait::NextFrame;
    return {};
}

std::suspend_always Routine::promise_type::await_transform(EndOfFrame) {
    wait = Wait::EndOfFrame;
    return {};
}

std::suspend_always Routine::promise_type::await_transform(Seconds time) {
    wait = Wait::GameTime;
    until = Clock::GetTime() + time.seconds;
    return {};
}

std::suspend_always Routine::promise_type::await_transform(RealSeconds time) {
    wait = Wait::RealTime;
    until = Clock::GetUnscaledTime() + time.seconds;
    return {};
}

std::suspend_always Routine::promise_type::await_transform(Until other) {
    wait = Wait::Condition;
    condition = std::move(other.condition);
    return {};
}

std::suspend_always Routine::promise_type::await_transform(While other) {
    return await_transform(Until{[condition = std::move(other.condition)] { return !condition(); }});
}

std::suspend_always Routine::promise_type::await_transform(RunningRoutine other) {
    return await_transform(Until{[other] { return !other.IsRunning(); }});
}

Routine::promise_type::Nested Routine::promise_type::await_transform(Routine routine) {
    return {std::make_shared<Routine>(std::move(routine))};
}

void Routine::promise_type::Nested::await_suspend(std::coroutine_handle<promise_type> outer) const {
    outer.promise().wait = Wait::Nested;
    outer.promise().nested = routine;
}

// A routine is a function that runs over several frames. In between, it waits, for example for a number of seconds. Returns true if
// it has waited for long enough. Called twice in each frame: before drawing, and after it (isEndOfFrame).
bool Routine::promise_type::ContinueWaiting(bool isEndOfFrame) {
    if (wait == Wait::Nested) {   // this routine waits for another one, which nobody else continues
        const bool isNestedRunning = nested->Step(isEndOfFrame);
        return !isNestedRunning;
    }
    if (wait == Wait::EndOfFrame) return isEndOfFrame;
    if (isEndOfFrame) return false;   // all others continue before drawing

    // The sum of frame times has rounding errors. Without this tolerance, some waits would take one frame too long.
    const double untilAbout = until - 1e-9;
    switch (wait) {
        case Wait::GameTime: return Clock::GetTime() >= untilAbout;
        case Wait::RealTime: return Clock::GetUnscaledTime() >= untilAbout;
        case Wait::Condition: return condition();
        default: return true;   // Wait::NextFrame
    }
}

// A routine is a function that runs over several frames. In between, it waits, for example for a number of seconds. If it has
// waited for long enough, this continues it until it waits again. Returns false if the routine has ended. Called twice in each
// frame: before drawing, and after it (isEndOfFrame).
bool Routine::Step(bool isEndOfFrame) {
    if (IsDone()) return false;
    promise_type& promise = handle.promise();
    if (!promise.ContinueWaiting(isEndOfFrame)) return true;

    // Forget for what the routine has waited. When it waits again, it sets these values anew.
    promise.wait = promise_type::Wait::NextFrame;
    promise.condition = nullptr;
    promise.nested = nullptr;
    handle.resume();
    return !handle.done();
}

void Routine::ThrowError() {
    if (!handle) return;
    if (auto error = std::exchange(handle.promise().error, nullptr)) std::rethrow_exception(error);
}

struct RunningRoutine::State {
    const Object* owner;
    Routine routine;
    int lastFrame = 0;   // the last frame in which the routine ran before drawing
    bool isStepping = false;
    bool isStopped = false;

    // A routine is a function that runs over several frames, for example to show one thing after another. This continues it until
    // it waits again. Called twice in each frame: before drawing, and after it (isEndOfFrame).
    void Step(bool isEndOfFrame) {
        if (isStopped) return;
        if (isStepping) return;   // the routine is running already, and has caused this call itself
        if (!isEndOfFrame) lastFrame = Clock::GetFrame();   // from this, Routines::Step() knows that it needn't run again
        isStepping = true;
        bool isWaiting = false;
        Guard([&] {   // logs exceptions
            isWaiting = routine.Step(isEndOfFrame);
            if (!isWaiting) routine.ThrowError();   // the exception that has ended the routine, if any
        }, "in a routine");
        isStepping = false;
        const bool hasEnded = !isWaiting || isStopped;   // the routine may have stopped itself
        if (hasEnded) Stop();
    }

    // Ends the routine, and deletes its variables. If it is running at the moment, Step() calls this again when it has returned.
    void Stop() {
        isStopped = true;
        if (!isStepping) Routine deletedHere = std::move(routine);
    }
};

bool RunningRoutine::IsRunning() const { return state && !state->isStopped; }

void RunningRoutine::Stop() {
    if (state) state->Stop();
}

// Runs the first step of a routine at once, and all others in later frames.
RunningRoutine Routines::Start(const Object& owner, Routine routine) {
    auto state = std::make_shared<RunningRoutine::State>(&owner, std::move(routine));
    running.push_back(state);
    state->Step(/*isEndOfFrame=*/false);
    return RunningRoutine(std::move(state));
}

void Routines::StopAllOf(const Object& owner) {
    for (std::size_t i = 0; i < running.size(); ++i) {
        if (running[i]->owner == &owner) std::shared_ptr(running[i])->Stop();
    }
}

void Routines::Step() { Step(/*isEndOfFrame=*/false); }
void Routines::StepEndOfFrame() { Step(/*isEndOfFrame=*/true); }

// A routine is a function that runs over several frames, for example to show one thing after another. This continues all routines
// that have waited for long enough, in the order in which they were started. Called twice in each frame: before drawing, and after
// it for routines that wait for the end of the frame (isEndOfFrame).
void Routines::Step(bool isEndOfFrame) {
    const std::size_t oldCount = running.size();   // leaves out routines that start meanwhile, because they have just run
    for (std::size_t i = 0; i < oldCount && i < running.size(); ++i) {   // the list gets shorter if a routine resets the world
        const auto state = running[i];
        // A routine that was started earlier in this frame has already run until it waits for the first time.
        const bool hasJustStarted = !isEndOfFrame && state->lastFrame == Clock::GetFrame();
        if (!hasJustStarted) state->Step(isEndOfFrame);
    }
    std::erase_if(running, [](const auto& state) { return state->isStopped && !state->isStepping; });
}

void Routines::Clear() {
    for (std::size_t i = 0; i < running.size(); ++i) std::shared_ptr(running[i])->Stop();
    std::erase_if(running, [](const auto& state) { return !state->isStepping; });
}

}  // namespace Engine
