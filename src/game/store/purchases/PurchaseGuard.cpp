#include "game/store/purchases/PurchaseGuard.h"

#include <algorithm>
#include <limits>
#include <map>

#include "engine/core/Clock.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "game/ads/IAdProvider.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"

namespace Corvex {

using Engine::Touch;
using Engine::TouchPhase;
using Popup::PopupManager;

namespace {

constexpr double reactionTime = 0.3;   // seconds that the player needs to notice a price

struct TouchStart {
    double time = 0;
    bool isHurried = false;   // see IsHurrying()
};

double now = 0;      // Clock::GetWatchedTime() in the last frame
int lastFrame = 0;   // the last one in which Update() was called
double lastTouchAt = -std::numeric_limits<double>::infinity();
double hurryingSince = 0;            // when the player began to tap at the same place again and again, or their last tap
std::map<int, TouchStart> touchStarts;   // when each finger touched the screen, by the ID of the touch
const void* frontPopup = nullptr;    // only to notice when another popup is in front
double coveredAt = 0;                // when the player last couldn't see the prices on the screen
double uncoveredAt = 0;              // touches that began before this time can't buy anything at all

// Called for each tap. Players often tap at the same place again and again, to speed up an animation. Notes when this began.
void NoteTap(const Touch& touch) {
    constexpr double longestPause = 0.5;
    static Engine::Vector2 lastPlace;
    const bool isSamePlace = glm::distance(touch.position, lastPlace) < Engine::Screen::GetSize().x / 10;
    const bool isRepeated = isSamePlace && now - lastTouchAt <= longestPause;
    if (!isRepeated) hurryingSince = now;
    lastPlace = touch.position;
    lastTouchAt = now;
}

// Returns true if the player is tapping at the same place again and again, and has begun that before they could see the prices.
bool IsHurrying() { return hurryingSince < coveredAt; }

// If a price appears where the player is tapping again and again, they need a moment to stop. Returns true during this moment.
bool NeedsTimeToStop() {
    constexpr double timeToStop = 1;
    return IsHurrying() && now < coveredAt + timeToStop;
}

}  // namespace

void PurchaseGuard::CoverPrices(double seconds) {
    coveredAt = now;
    uncoveredAt = std::max(uncoveredAt, now + seconds + reactionTime);
}

// Remembers when the player touches the screen. Forgets touches that began before the player could read the prices, because they
// can't be meant to buy anything.
void PurchaseGuard::Update() {
    now = Engine::Clock::GetWatchedTime();
    lastFrame = Engine::Clock::GetFrame();
    for (const Touch& touch : Engine::Input::GetTouches()) {
        if (touch.phase != TouchPhase::Began) continue;
        NoteTap(touch);
        touchStarts.erase(touch.id);
        if (!NeedsTimeToStop()) touchStarts[touch.id] = {.time = now, .isHurried = IsHurrying()};
    }
    if (PopupManager::IsNull()) return;
    const PopupManager& popups = PopupManager::GetInstance();
    constexpr double popupOpens = 0.2, giftCloses = 0.5, adCloses = 0.5;   // seconds until the player can read a price
    const void* popup = popups.GetCurrentPopup().Get();
    if (std::exchange(frontPopup, popup) != popup) CoverPrices(popupOpens);
    // Players tap anywhere to open and close a gift, and often once too often. If there is a price behind the gift, these taps
    // mustn't buy anything.
    if (popups.GetPopup<Zuzivaz::GiftEffect>()) CoverPrices(giftCloses);
    // When a video ends, the shop may show a price at the place of the button that has started the video. Players who tap there
    // again, to watch another one, mustn't buy anything.
    if (DataFramework::Get<Ads::IAdProvider>()->IsShowingFullscreenAd()) CoverPrices(adCloses);
    if (now < uncoveredAt) touchStarts.clear();
}

// Called when the shop has changed its list. For example, the phone's store has only now sent the prices, and a pack has appeared
// where the player wanted to get a free life.
void PurchaseGuard::OnPricesMoved() {
    constexpr double listChanges = 0.2;   // seconds until the player can read a price
    CoverPrices(listChanges);
}

double PurchaseGuard::GetSecondsSinceLastTouch() { return now - lastTouchAt; }

void PurchaseGuard::OnPriceShown(double fadeDuration) { priceNoticedAt = now + fadeDuration + reactionTime; }

// Called when the player buys something. Returns false if they touched the screen before they had time to notice the price. Then
// they probably wanted to press something else, and mustn't pay.
bool PurchaseGuard::HasPlayerSeenPrice() const { return now >= priceNoticedAt && HasTapBegunAfter(priceNoticedAt); }

// Returns false if the player's tap began before this time, or before they could notice that a popup no longer covers the price.
//
// Small children often go on tapping at the same place for many seconds. With `mayHurry`, their taps count again after a second.
// Without it, they only count after a pause.
bool PurchaseGuard::HasTapBegunAfter(double time, bool mayHurry) {
    // Taps on buttons are handled before Update(). Purchases later in the frame have nothing to do with the current touches. For
    // example, the player has answered a question, and its popup has closed now.
    const bool isTap = lastFrame != Engine::Clock::GetFrame();
    if (!isTap) return true;
    return std::ranges::all_of(Engine::Input::GetTouches(), [=](const Touch& touch) {
        // A button is pressed when a finger leaves the screen. If several fingers leave at once, any of them may have pressed it.
        const bool mayHavePressedButton = touch.phase == TouchPhase::Ended;
        if (!mayHavePressedButton) return true;
        const auto start = touchStarts.find(touch.id);
        return start != touchStarts.end() && start->second.time >= time && (mayHurry || !start->second.isHurried);
    });
}

}  // namespace Corvex
