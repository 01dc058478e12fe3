#include "engine/scene/Routine.h"

#include "engine/core/Barrier.h"
#include "engine/core/Clock.h"

namespace Engine {

std::suspend_always Routine::promise_type::await_transform(NextFrame) {
    wait = NextFrame{};
    return {};
}

std::suspend_always Routine::promise_type::await_transform(EndOfFrame) {
    wait = EndOfFrame{};
    return {};
}

std::suspend_always Routine::promise_type::await_transform(Seconds time) {
    wait = GameTime{Clock::GetTime() + time.seconds};
    return {};
}

std::suspend_always Routine::promise_type::await_transform(RealSeconds time) {
    wait = RealTime{Clock::GetUnscaledTime() + time.seconds};
    return {};
}

std::suspend_always Routine::promise_type::await_transform(Until until) {
    wait = std::move(until.condition);
    return {};
}

std::suspend_always Routine::promise_type::await_transform(While condition) {
    wait = [condition = std::move(condition.condition)] { return !condition(); };
    return {};
}

std::suspend_always Routine::promise_type::await_transform(RunningRoutine other) {
    wait = [other] { return !other.IsRunning(); };
    return {};
}

bool Routine::Step(bool isEndOfFrame) {
    if (IsDone()) return false;

    struct IsOver {
        bool isEndOfFrame;

        bool operator()(NextFrame) const { return !isEndOfFrame; }
        bool operator()(EndOfFrame) const { return isEndOfFrame; }
        bool operator()(promise_type::GameTime time) const {
            return !isEndOfFrame && HasCome(time.until, Clock::GetTime());
        }
        bool operator()(promise_type::RealTime time) const {
            return !isEndOfFrame && HasCome(time.until, Clock::GetUnscaledTime());
        }
        bool operator()(const std::function<bool()>& condition) const { return !isEndOfFrame && condition(); }
        bool operator()(const std::shared_ptr<Routine>& nested) const { return !nested->Step(isEndOfFrame); }

        // Summed frame times miss the exact moment by a hair; a frame more would be seen.
        static bool HasCome(double until, double now) { return now >= until - 1e-9; }
    };
    if (!std::visit(IsOver{isEndOfFrame}, handle.promise().wait)) return true;

    handle.promise().wait = NextFrame{};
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
    int steppedIn =
        0;  // the frame; a routine that starts in a frame's update waits for the next frame, not for this one
    bool isStepping = false;
    bool isStopped = false;

    void Step(bool isEndOfFrame) {
        if (isStopped || isStepping) return;
        if (!isEndOfFrame) steppedIn = Clock::GetFrame();
        isStepping = true;
        bool goesOn = false;
        Guard([&] {
            goesOn = routine.Step(isEndOfFrame);
            if (!goesOn) routine.ThrowError();
        }, "in a routine");
        isStepping = false;
        if (!goesOn || isStopped) Stop();
    }

    void Stop() {
        isStopped = true;
        if (!isStepping) Routine freed = std::move(routine);
    }
};

bool RunningRoutine::IsRunning() const { return state && !state->isStopped; }

void RunningRoutine::Stop() {
    if (state) state->Stop();
}

RunningRoutine Routines::Start(const Object& owner, Routine routine) {
    auto state = std::make_shared<RunningRoutine::State>(&owner, std::move(routine));
    running.push_back(state);
    state->Step(false);
    return RunningRoutine(std::move(state));
}

void Routines::StopAllOf(const Object& owner) {
    for (std::size_t i = 0; i < running.size(); ++i) {
        if (running[i]->owner == &owner) std::shared_ptr(running[i])->Stop();
    }
}

void Routines::Step() { Step(false); }
void Routines::StepEndOfFrame() { Step(true); }

void Routines::Step(bool isEndOfFrame) {
    for (std::size_t i = 0, present = running.size(); i < present && i < running.size(); ++i) {
        const auto state = running[i];
        if (isEndOfFrame || state->steppedIn != Clock::GetFrame()) state->Step(isEndOfFrame);
    }
    std::erase_if(running, [](const auto& state) { return state->isStopped && !state->isStepping; });
}

void Routines::Clear() {
    for (std::size_t i = 0; i < running.size(); ++i) std::shared_ptr(running[i])->Stop();
    std::erase_if(running, [](const auto& state) { return !state->isStepping; });
}

}  // namespace Engine
