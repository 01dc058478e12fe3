#pragma once

#include <algorithm>
#include <utility>

#include "game/foundation/commands/ArgumentChecks.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace CommandLibrary {

// A command that runs `change` for some seconds. It calls `Begin()` when it starts, so that `change` can read the
// current value. Then it calls `Step(t)` in each update. `t` is the eased progress, which usually goes from 0 to 1.
template <class Change>
class Tween {
public:
    Tween(Change change, double duration, CommandEase ease)
        : change(std::move(change)), duration(duration), ease(std::move(ease)) {
        CheckDurationGreaterThanOrEqualToZero(duration);
    }

    bool operator()(double& deltaTime) {
        if (!std::exchange(isUnderWay, true)) change.Begin();
        if (duration == 0) {
            Step(1);
        } else {
            elapsedTime += std::exchange(deltaTime, 0);
            Step(std::clamp(elapsedTime / duration, 0.0, 1.0));
            if (elapsedTime < duration) return false;
            deltaTime = std::exchange(elapsedTime, 0) - duration;
        }
        isUnderWay = false;
        return true;
    }

private:
    void Step(double t) { change.Step(ease ? ease(t) : t); }

    Change change;
    double duration;
    CommandEase ease;
    double elapsedTime = 0;
    bool isUnderWay = false;
};

}  // namespace CommandLibrary
