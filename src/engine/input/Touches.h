#pragma once

#include <deque>
#include <vector>

#include "engine/input/Input.h"

namespace Engine {

// Turns what the window reports into the touches of a frame. A touch begins or ends once a frame at most, and what came
// after that waits for the next one: a tap that was quicker than a frame is still seen going down and up.
class Touches {
public:
    void Report(TouchPhase phase, Vector2 position, int id);
    void CancelAll();
    void Advance();

    const std::vector<Touch>& Get() const { return touches; }

private:
    struct Reported {
        TouchPhase phase;
        Vector2 position;
        int id;
    };
    bool Apply(const Reported& report);   // false if it has to wait

    std::deque<Reported> reports;
    std::vector<Touch> touches;
};

}  // namespace Engine
