#include "engine/input/Touches.h"

#include <algorithm>

namespace Engine {
namespace {

bool IsOver(const Touch& touch) { return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled; }

}  // namespace

void Touches::Report(TouchPhase phase, Vector2 position, int id) { reports.push_back({phase, position, id}); }

void Touches::CancelAll() {
    for (const Touch& touch : touches) Report(TouchPhase::Canceled, touch.position, touch.id);
}

// Called at the beginning of each frame. Updates all touches with what the window has reported since the last frame.
void Touches::Advance() {
    std::erase_if(touches, IsOver);
    for (Touch& touch : touches) {
        touch.phase = TouchPhase::Stationary;
        touch.delta = {0, 0};
    }
    // Apply() returns false if a report must wait. It then stays in the list until the next frame.
    std::erase_if(reports, [this](const Reported& report) { return Apply(report); });
}

// Updates a touch with a report of the window. Returns false if the report must wait until the next frame. A touch has only one
// phase in each frame, so after its beginning or end, even a movement has to wait. Otherwise, the game wouldn't notice the
// beginning.
bool Touches::Apply(const Reported& report) {
    const auto touch = std::ranges::find(touches, report.id, &Touch::id);
    if (touch == touches.end()) {
        if (report.phase == TouchPhase::Began) {
            touches.push_back({.id = report.id, .position = report.position, .startPosition = report.position});
        }
        return true;   // ignores mouse movements while no button is pressed
    }
    if (touch->phase == TouchPhase::Began || IsOver(*touch)) return false;
    // Fingers often slip when they are lifted, so the last movement isn't added to `delta`.
    if (report.phase != TouchPhase::Ended) touch->delta += report.position - touch->position;
    touch->position = report.position;
    if (report.phase != TouchPhase::Moved) {
        const bool beginsAgain = report.phase == TouchPhase::Began;   // the end wasn't reported, so the touch goes on
        touch->phase = beginsAgain ? TouchPhase::Moved : report.phase;
    } else if (touch->delta != Vector2(0)) {
        touch->phase = TouchPhase::Moved;
    }
    return true;
}

}  // namespace Engine
