#include "engine/input/TapSeries.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/graphics/Screen.h"

namespace Engine {

void TapSeries::Follow(const Touch& touch) {
    const Vector2 screen = Screen::GetSize();
    const float samePlace = std::min(screen.x, screen.y) / 10;
    if (touch.phase != TouchPhase::Began) {
        const bool isSwipe = glm::distance(touch.position, touch.startPosition) > samePlace;
        if (touch.id == lastFinger && isSwipe) wasSwipe = true;
        return;
    }
    constexpr double longestPause = 0.5;
    const double now = Clock::GetWatchedTime();
    const bool isSamePlace = glm::distance(touch.position, lastPlace) < samePlace;
    const bool isRepeated = isSamePlace && !wasSwipe && now - lastTouch <= longestPause;
    if (!isRepeated) start = now;
    lastFinger = touch.id;
    lastPlace = touch.position;
    lastTouch = now;
    wasSwipe = false;
}

void TapSeries::CoverScreen(double seconds) {
    coveredAt = Clock::GetWatchedTime();
    uncoveredAt = std::max(uncoveredAt, coveredAt + seconds + Input::reactionTime);
}

bool TapSeries::IsAimed(double tapStart) const {
    constexpr double timeToStop = 1;   // a series that goes on for longer is meant for what is there now
    const bool isOldSeries = start < coveredAt && tapStart < coveredAt + timeToStop;
    return tapStart >= uncoveredAt && !isOldSeries;
}

}  // namespace Engine
