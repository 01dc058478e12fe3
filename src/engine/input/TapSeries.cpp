#include "engine/input/TapSeries.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/graphics/Screen.h"

namespace Engine {

// A touch continues the series if it begins near the last one, and at most half a second after that one began. After a swipe, a new
// series begins.
void TapSeries::Follow(const Touch& touch) {
    const Vector2 screen = Screen::GetSize();
    const float maxDistance = std::min(screen.x, screen.y) / 10;   // between two taps of a series; also the longest way of a tap
    if (touch.phase != TouchPhase::Began) {
        if (glm::distance(touch.position, touch.startPosition) > maxDistance) wasSwipe = true;
        return;
    }
    constexpr double longestPause = 0.5;
    const double now = Clock::GetWatchedTime();
    const bool isSamePlace = glm::distance(touch.position, lastPlace) < maxDistance;
    const bool isRepeated = isSamePlace && !wasSwipe && now - lastTouch <= longestPause;
    if (!isRepeated) start = now;
    lastPlace = touch.position;
    lastTouch = now;
    wasSwipe = false;
}

void TapSeries::CoverScreen(double seconds) {
    coveredAt = Clock::GetWatchedTime();
    noticedAt = std::max(noticedAt, coveredAt + seconds + Input::reactionTime);
}

bool TapSeries::IsAimed(double tapStart) const {
    constexpr double timeToStop = 1;   // a series that goes on for longer is meant for what is there now
    const bool isOldSeries = start < coveredAt && tapStart < coveredAt + timeToStop;
    return tapStart >= noticedAt && !isOldSeries;
}

}  // namespace Engine
