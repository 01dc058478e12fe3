#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <vector>

#include "engine/core/Object.h"

namespace Engine {

class RunningRoutine;

// What a routine can wait for, for example `co_await Seconds{0.5};`
struct NextFrame {};
struct EndOfFrame {};                                 // after drawing
struct Seconds { double seconds; };                   // in game time, which depends on the time scale
struct RealSeconds { double seconds; };               // not affected by the time scale
struct Until { std::function<bool()> condition; };
struct While { std::function<bool()> condition; };

// A coroutine that runs over several frames. Components start it with StartRoutine(). Other routines can wait for it
// with co_await.
//
// Parameters must be passed by value, and a lambda that is a routine must not capture anything. References and captures
// become invalid after the first step. If the routine is a member function of an Object, `this` remains valid.
class Routine {
public:
    struct promise_type;

    Routine() = default;
    Routine(Routine&& other) noexcept : handle(std::exchange(other.handle, {})) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Routine() {
        if (handle) handle.destroy();
    }

    explicit operator bool() const { return static_cast<bool>(handle); }

    // Continues the routine if it has finished waiting. Returns false if the routine has ended. `isEndOfFrame` is only
    // true for the step after drawing, which continues routines that wait for EndOfFrame.
    bool Step(bool isEndOfFrame = false);
    bool IsDone() const { return !handle || handle.done(); }

    // Throws the exception that has ended the routine, if any. Further calls do nothing.
    void ThrowError();

private:
    explicit Routine(std::coroutine_handle<promise_type> handle) : handle(handle) {}

    std::coroutine_handle<promise_type> handle;
};

struct Routine::promise_type : HoldsOwner {
    using HoldsOwner::HoldsOwner;

    enum class Wait { NextFrame, EndOfFrame, GameTime, RealTime, Condition, Nested };
    Wait wait = Wait::NextFrame;
    double until = 0;                  // end of the wait, in seconds
    std::function<bool()> condition;
    std::shared_ptr<Routine> nested;
    std::exception_ptr error;

    bool ContinueWaiting(bool isEndOfFrame);   // returns true if the routine has finished waiting

    struct Nested {
        std::shared_ptr<Routine> routine;

        bool await_ready() const { return !routine->Step(); }
        void await_suspend(std::coroutine_handle<promise_type> outer) const;
        void await_resume() const { routine->ThrowError(); }
    };

    Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }

    std::suspend_always await_transform(NextFrame);
    std::suspend_always await_transform(EndOfFrame);
    std::suspend_always await_transform(Seconds);
    std::suspend_always await_transform(RealSeconds);
    std::suspend_always await_transform(Until);
    std::suspend_always await_transform(While);
    std::suspend_always await_transform(RunningRoutine);
    Nested await_transform(Routine routine);
};

// Refers to a routine that was started. It can still be used after the routine has ended.
class RunningRoutine {
public:
    RunningRoutine() = default;

    bool IsRunning() const;
    void Stop();   // if the routine stops itself, it still runs until its next co_await

    bool operator==(const RunningRoutine&) const = default;

private:
    friend class Routines;
    struct State;

    explicit RunningRoutine(std::shared_ptr<State> state) : state(std::move(state)) {}

    std::shared_ptr<State> state;
};

// All running routines. Each frame continues them in the order in which they were started.
class Routines {
public:
    RunningRoutine Start(const Object& owner, Routine routine);   // runs the first step at once
    void StopAllOf(const Object& owner);
    void Step();
    void StepEndOfFrame();
    void Clear();

private:
    void Step(bool isEndOfFrame);

    std::vector<std::shared_ptr<RunningRoutine::State>> running;
};

}  // namespace Engine
