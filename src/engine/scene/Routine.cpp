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

// Returns true if the routine has finished waiting. If it waits for a nested routine, continues that one first. `isEndOfFrame` is
// true after drawing, when only routines that wait for the end of the frame continue.
bool Routine::promise_type::ContinueWaiting(bool isEndOfFrame) {
    // The sum of frame times has rounding errors. Without this tolerance, some waits would take one frame too long.
    const auto isTimeOver = [this](double now) { return now >= until - 1e-9; };
    switch (wait) {
        case Wait::EndOfFrame: return isEndOfFrame;
        case Wait::Nested: return !nested->Step(isEndOfFrame);   // continues the routine for which this one waits
        case Wait::NextFrame: return !isEndOfFrame;
        case Wait::GameTime: return !isEndOfFrame && isTimeOver(Clock::GetTime());
        case Wait::RealTime: return !isEndOfFrame && isTimeOver(Clock::GetUnscaledTime());
        case Wait::Condition: return !isEndOfFrame && condition();
    }
    return true;
}

// Continues the coroutine until its next co_await, if it has finished waiting. Returns false if it has ended. `isEndOfFrame` is
// true after drawing, when only routines that wait for the end of the frame continue.
bool Routine::Step(bool isEndOfFrame) {
    if (IsDone()) return false;
    promise_type& promise = handle.promise();
    if (!promise.ContinueWaiting(isEndOfFrame)) return true;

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
    int lastFrame = 0;   // the last frame in which the routine ran; prevents a second run in the same frame
    bool isStepping = false;
    bool isStopped = false;

    // Continues the routine, and logs its exceptions. Does nothing if the routine itself has caused this call.
    void Step(bool isEndOfFrame) {
        if (isStopped || isStepping) return;
        // Before drawing, Routines::Step() continues each routine only once, and finds that out from `lastFrame`.
        if (!isEndOfFrame) lastFrame = Clock::GetFrame();
        isStepping = true;
        bool goesOn = false;
        Guard([&] {
            goesOn = routine.Step(isEndOfFrame);
            if (!goesOn) routine.ThrowError();
        }, "in a routine");
        isStepping = false;
        if (!goesOn || isStopped) Stop();   // again if the routine has stopped itself: only now can Stop() delete it
    }

    void Stop() {
        isStopped = true;
        if (!isStepping) Routine deletedHere = std::move(routine);   // otherwise, Step() deletes the routine when it has returned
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

// Continues all routines that have finished waiting, in the order in which they were started. Called twice in each frame: before
// drawing, and after it for routines that wait for the end of the frame. Leaves out routines that start meanwhile, because they
// have just run their first step.
void Routines::Step(bool isEndOfFrame) {
    const std::size_t oldCount = running.size();
    for (std::size_t i = 0; i < oldCount && i < running.size(); ++i) {   // the list gets shorter if a routine resets the world
        const auto state = running[i];
        if (isEndOfFrame) {
            state->Step(isEndOfFrame);   // does nothing unless the routine waits for the end of the frame
        } else {
            const bool hasRunInThisFrame = state->lastFrame == Clock::GetFrame();
            if (!hasRunInThisFrame) state->Step(isEndOfFrame);
        }
    }
    std::erase_if(running, [](const auto& state) { return state->isStopped && !state->isStepping; });
}

void Routines::Clear() {
    for (std::size_t i = 0; i < running.size(); ++i) std::shared_ptr(running[i])->Stop();
    std::erase_if(running, [](const auto& state) { return !state->isStepping; });
}

}  // namespace Engine
