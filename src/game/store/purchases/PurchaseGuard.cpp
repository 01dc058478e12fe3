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

// Records when touches begin, so that HasPlayerSeenPrice() can tell whether the player had time to notice the price before. If the
// game hangs for a second just after a price has appeared, a tap during this second is only handled at its end, and would seem to
// be late enough. So a frame counts as at most 0.1 seconds, which is less than `reactionTime`.
void PurchaseGuard::Update() {
    constexpr double longestFrame = 0.1;
    now += std::min(Engine::Clock::GetUnscaledDelta(), longestFrame);
    for (const Touch& touch : Engine::Input::GetTouches()) {
        if (touch.phase == TouchPhase::Began) touchStarts[touch.id] = lastTouchAt = now;
    }
}

void PurchaseGuard::OnPriceShown(double fadeDuration) { priceNoticedAt = now + fadeDuration + reactionTime; }

// Tells whether the current click may buy something: its touch must have begun after the player had noticed the price. A click
// happens when a finger leaves the screen. It isn't known which finger has clicked, so this checks all that leave in this frame.
bool PurchaseGuard::HasPlayerSeenPrice() const {
    const auto isTooEarly = [this](const Touch& touch) {
        const auto start = touchStarts.find(touch.id);
        const bool mayHaveBegunBefore = start == touchStarts.end() || start->second < priceNoticedAt;
        return touch.phase == TouchPhase::Ended && mayHaveBegunBefore;
    };
    return now >= priceNoticedAt && std::ranges::none_of(Engine::Input::GetTouches(), isTooEarly);
}

}  // namespace Corvex
