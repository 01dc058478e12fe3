#pragma once

#include <deque>
#include <vector>

#include "engine/input/Input.h"

namespace Engine {

// Turns the reports of the window into the touches of each frame. A touch can't begin and end in the same frame. If the
// player taps faster than that, the end is reported in the next frame.
class Touches {
public:
    void Report(TouchPhase phase, Vector2 position, int id);
    void CancelAll();
    void Advance();

    const std::vector<Touch>& Get() const { return touches; }
    bool IsPinching() const { return isPinching; }

private:
    struct Reported {
        TouchPhase phase;
        Vector2 position;
        int id;
    };
    bool Apply(const Reported& report);   // returns false if `report` must wait until the next frame
    void Begin(const Reported& report);

    std::deque<Reported> reports;
    std::vector<Touch> touches;
    bool isPinching = false;
};

}  // namespace Engine
