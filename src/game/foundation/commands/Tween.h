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

    // Called in each frame. Returns true at the end of the tween, and then leaves the rest of the time in `deltaTime`.
    bool operator()(double& deltaTime) {
        if (!isUnderWay) {
            isUnderWay = true;
            change.Begin();
        }
        if (duration == 0) {
            Step(1);
        } else {
            elapsedTime += deltaTime;
            deltaTime = 0;
            Step(std::clamp(elapsedTime / duration, 0.0, 1.0));
            if (elapsedTime < duration) return false;
            deltaTime = elapsedTime - duration;
            elapsedTime = 0;   // the tween may run again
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
