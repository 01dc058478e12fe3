#pragma once

#include <limits>

#include "engine/input/Input.h"

namespace Engine {

// Players often tap at the same place again and again, for example to speed up an animation. If something else appears there, they
// need a moment to notice it and to stop. This class remembers the last series of taps, and when something has last covered the
// screen. All times are in seconds of Clock::GetWatchedTime().
class TapSeries {
public:
    void Follow(const Touch& touch);      // call this in each frame, for each finger
    void CoverScreen(double seconds);     // see Input::CoverScreen()

    // Returns false if the tap began before the player could notice what is on the screen now. If they were already tapping there
    // before it appeared, they have a second to stop, and their taps until then don't count, either.
    bool IsAimed(double tapStart) const;

    double GetStart() const { return start; }   // when the last series began; often, it only has one tap
    double GetLastTouch() const { return lastTouch; }   // when the last touch began

private:
    Vector2 lastPlace = {0, 0};
    bool wasSwipe = false;   // whether the last touch was a swipe, which ends the series
    double start = 0, lastTouch = -std::numeric_limits<double>::infinity();
    double coveredAt = 0;    // when something last covered the screen
    double noticedAt = 0;    // when the player can see the screen again, and has had time to notice what is there
};

}  // namespace Engine
