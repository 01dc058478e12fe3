#include "game/store/purchases/PurchaseGuard.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/input/Input.h"

namespace Corvex {

using Engine::Touch;
using Engine::TouchPhase;

namespace {

constexpr double reactionTime = 0.3;   // seconds that the player needs to notice a price

}  // namespace

// Records when touches begin. A long frame only counts as 0.1 seconds. The taps that the player made during that frame are handled
// in the next frames, so they would seem to have begun much later than they did.
void PurchaseGuard::Update() {
    constexpr double longestFrame = 0.1;
    now += std::min(Engine::Clock::GetUnscaledDelta(), longestFrame);
    for (const Touch& touch : Engine::Input::GetTouches()) {
        if (touch.phase == TouchPhase::Began) starts[touch.id] = lastStart = now;
    }
}

void PurchaseGuard::ShowPrice(double fadeDuration) { firstStart = now + fadeDuration + reactionTime; }

// A click happens in the frame in which its finger leaves the screen. If two fingers leave in the same frame, both touches must
// have begun late enough.
bool PurchaseGuard::IsIntended() const {
    const auto isTooEarly = [this](const Touch& touch) {
        const auto start = starts.find(touch.id);
        return touch.phase == TouchPhase::Ended && (start == starts.end() || start->second < firstStart);
    };
    return now >= firstStart && std::ranges::none_of(Engine::Input::GetTouches(), isTooEarly);
}

}  // namespace Corvex
