#include "game/store/purchases/PurchaseGuard.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"

namespace Corvex {

using Engine::Touch;
using Engine::TouchPhase;

namespace {

constexpr double reactionTime = 0.3;   // seconds that the player needs to notice a price

}  // namespace

// Called in each frame. Remembers when the player touches the screen. If this was too soon after a price has appeared, they can't
// buy anything with this touch, because they may not have seen the price.
void PurchaseGuard::Update() {
    // If the game hangs for a second, it only notices taps at the end of this second. A tap just after a price has appeared would
    // then seem to be late enough. So each frame counts as at most 0.1 seconds, which is less than `reactionTime`.
    constexpr double longestFrame = 0.1;
    now += std::min(Engine::Clock::GetUnscaledDelta(), longestFrame);
    for (const Touch& touch : Engine::Input::GetTouches()) {
        if (touch.phase == TouchPhase::Began) touchStarts[touch.id] = lastTouchAt = now;
    }
    // The second tap of a double tap that closes a popup reaches what is behind the popup, but mustn't buy anything there.
    if (Popup::PopupManager::IsClosing()) touchStarts.clear();
    // Players tap anywhere to open and close a gift, and often once too often. If there is a price behind the gift, these taps
    // mustn't buy anything.
    constexpr double giftCloses = 0.5;   // in seconds
    const bool isPriceShown = priceNoticedAt != never;
    if (isPriceShown && Popup::PopupManager::GetInstance().GetPopup<Zuzivaz::GiftEffect>()) OnPriceShown(giftCloses);
}

void PurchaseGuard::OnPriceShown(double fadeDuration) { priceNoticedAt = now + fadeDuration + reactionTime; }

// Called when the player presses a button that buys something. Returns false if they touched the screen before they had time to
// notice the price. Then they probably wanted to press something else, and mustn't pay.
bool PurchaseGuard::HasPlayerSeenPrice() const {
    if (now < priceNoticedAt) return false;
    for (const Touch& touch : Engine::Input::GetTouches()) {
        // A button is pressed when a finger leaves the screen. If several fingers leave at once, any of them may have pressed it.
        const bool mayHavePressedButton = touch.phase == TouchPhase::Ended;
        if (!mayHavePressedButton) continue;
        const auto start = touchStarts.find(touch.id);
        // The touch began before the screen with the price was open, or while a popup was closing.
        const bool isStartUnknown = start == touchStarts.end();
        if (isStartUnknown || start->second < priceNoticedAt) return false;
    }
    return true;
}

}  // namespace Corvex
