#include "engine/input/Touches.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Pick.h"

namespace Engine {
namespace {

bool IsOver(const Touch& touch) { return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled; }

// Returns false if the finger has stayed at the same place for a while, such as the thumb of the hand that holds the phone.
bool IsInUse(const Touch& touch) {
    constexpr double restingSeconds = 0.5;
    return !IsOver(touch) && Clock::GetWatchedTime() - touch.restStart < restingSeconds;
}

// Returns the control that a tap at this position presses. Null if there is none.
const SceneObject* FindControl(Vector2 position) { return FindHandler<IPointerClickHandler>(Pick(position).object.Get()); }

// Also returns true if one control is a part of the other, for example the button on a pack that reacts to taps itself.
bool AreOnSameControl(Vector2 a, Vector2 b) {
    const SceneObject *first = FindControl(a), *second = FindControl(b);
    if (!first || !second) return false;
    return first->GetTransform().IsChildOf(second->GetTransform()) || second->GetTransform().IsChildOf(first->GetTransform());
}

// Returns false if the finger only touches the screen: it has neither moved nor pressed anything.
bool HasEffect(const Touch& touch) {
    const bool hasMoved = touch.restPlace != touch.startPosition;
    return hasMoved || FindControl(touch.position);
}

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

    const Vector2 screen = Screen::GetSize();
    const float trembling = std::min(screen.x, screen.y) * tapShare;
    for (Touch& touch : touches) {
        if (glm::distance(touch.position, touch.restPlace) <= trembling) continue;
        touch.restPlace = touch.position;
        touch.restStart = Clock::GetWatchedTime();
    }
}

// Called when a finger touches the screen. Without multi-touch, ignores the finger if the player is already doing something with
// another one. But often the other finger only rests there, such as the thumb of the hand that holds the phone. Or it has only
// touched the screen beside a button, because the player taps with two fingers. Then the new finger replaces it.
void Touches::Begin(const Reported& report) {
    isPinching = std::ranges::any_of(touches, IsInUse);
    const bool isMultiTouch = Input::isMultiTouch && !Input::isMultiTouchPaused;
    if (!isMultiTouch) {
        const auto hasEffect = [](const Touch& touch) { return IsInUse(touch) && HasEffect(touch); };
        if (std::ranges::any_of(touches, hasEffect)) {
            // If this finger is on another control, the player may have meant that one. So the first finger mustn't buy anything.
            const bool isOnSame = std::ranges::any_of(
                touches, [&](const Touch& touch) { return AreOnSameControl(touch.position, report.position); });
            if (FindControl(report.position) && !isOnSame) Input::CoverScreen();
            return;
        }
        std::erase_if(touches, [](const Touch& touch) { return touch.phase == TouchPhase::Began; });   // the game hasn't seen these
        for (Touch& touch : touches) {
            if (!IsOver(touch)) touch.phase = TouchPhase::Canceled;
        }
    }
    touches.push_back({.id = report.id,
                       .position = report.position,
                       .startPosition = report.position,
                       .restPlace = report.position,
                       .restStart = Clock::GetWatchedTime()});
}

// The window reports when a finger touches the screen, moves, or is lifted. Updates the finger's touch with such a report.
//
// In each frame, the game only sees one phase of a touch, for example that it has begun. If the touch also moved or ended in the
// same frame, the game wouldn't notice the beginning. So the report must wait for the next frame, and this function returns false.
bool Touches::Apply(const Reported& report) {
    const auto touch = std::ranges::find(touches, report.id, &Touch::id);
    const bool isNewTouch = touch == touches.end();
    if (isNewTouch) {
        if (report.phase == TouchPhase::Began) Begin(report);
        return true;   // ignores mouse movements while no button is pressed
    }
    const bool mustWait = touch->phase == TouchPhase::Began || IsOver(*touch);
    if (mustWait) return false;

    // Fingers often slip when they are lifted, so the last movement isn't added to `delta`.
    if (report.phase != TouchPhase::Ended) touch->delta += report.position - touch->position;
    touch->position = report.position;
    if (report.phase == TouchPhase::Moved) {
        if (touch->delta != Vector2(0)) touch->phase = TouchPhase::Moved;
    } else if (report.phase == TouchPhase::Began) {
        touch->phase = TouchPhase::Moved;   // the end of the last touch wasn't reported, so it goes on
    } else {
        touch->phase = report.phase;   // the touch has ended, or was cancelled
    }
    return true;
}

}  // namespace Engine
