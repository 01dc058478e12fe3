#include "game/store/purchases/PurchaseGuard.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "engine/core/Clock.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "game/ads/IAdProvider.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"

namespace Corvex {

using Engine::Clock;
using Engine::Input;
using Popup::PopupManager;

namespace {

constexpr double reactionTime = 0.3;   // seconds that the player needs to notice a price

// Times are in seconds of Clock::GetWatchedTime().
double lastTouchAt = -std::numeric_limits<double>::infinity();
double hurryingSince = 0;           // when the player began to tap at the same place again and again, or their last tap
const void* frontPopup = nullptr;   // only to notice when another popup is in front
double frontPopupSince = 0;
double coveredAt = 0;               // when the player last couldn't see the prices on the screen
double uncoveredAt = 0;             // taps that began before this time can't buy anything at all

// Called for each tap. Players often tap at the same place again and again, to speed up an animation. Notes when this began.
void NoteTap(const Engine::Touch& touch) {
    constexpr double longestPause = 0.5;
    static Engine::Vector2 lastPlace;
    const bool isSamePlace = glm::distance(touch.position, lastPlace) < Engine::Screen::GetSize().x / 10;
    const bool isRepeated = isSamePlace && PurchaseGuard::GetSecondsSinceLastTouch() <= longestPause;
    lastPlace = touch.position;
    lastTouchAt = Clock::GetWatchedTime();
    if (!isRepeated) hurryingSince = lastTouchAt;
}

// If a price appears where the player is tapping again and again, they need a moment to stop. Returns true if this tap began during
// this moment.
bool IsStillHurrying(double tapStart) {
    constexpr double timeToStop = 1;
    return hurryingSince < coveredAt && tapStart < coveredAt + timeToStop;
}

}  // namespace

void PurchaseGuard::CoverPrices(double seconds) {
    coveredAt = Clock::GetWatchedTime();
    uncoveredAt = std::max(uncoveredAt, coveredAt + seconds + reactionTime);
}

// Notes the player's taps, and what covers the prices.
void PurchaseGuard::Update() {
    for (const Engine::Touch& touch : Input::GetTouches()) {
        if (touch.phase == Engine::TouchPhase::Began) NoteTap(touch);
    }
    if (PopupManager::IsNull()) return;
    const PopupManager& popups = PopupManager::GetInstance();
    constexpr double popupOpens = 0.2, giftCloses = 0.5, adCloses = 0.5;   // seconds until the player can read a price
    const void* popup = popups.GetCurrentPopup().Get();
    if (std::exchange(frontPopup, popup) != popup) {
        frontPopupSince = Clock::GetWatchedTime();
        CoverPrices(popupOpens);
    }
    // Players tap anywhere to open and close a gift, and often once too often. If there is a price behind the gift, these taps
    // mustn't buy anything.
    if (popups.GetPopup<Zuzivaz::GiftEffect>()) CoverPrices(giftCloses);
    // When a video ends, the shop may show a price at the place of the button that has started the video. Players who tap there
    // again, to watch another one, mustn't buy anything.
    if (DataFramework::Get<Ads::IAdProvider>()->IsShowingFullscreenAd()) CoverPrices(adCloses);
}

double PurchaseGuard::GetSecondsSinceLastTouch() { return Clock::GetWatchedTime() - lastTouchAt; }

void PurchaseGuard::OnPriceShown(double fadeDuration) {
    priceNoticedAt = Clock::GetWatchedTime() + fadeDuration + reactionTime;
}

// Called when the player buys something. Returns false if their tap began before they had time to notice the price. Then they
// probably wanted to press something else, and mustn't pay.
bool PurchaseGuard::HasPlayerSeenPrice() const {
    const auto tapStart = Input::GetTapStart();
    const bool isTap = tapStart.has_value();   // otherwise, the player has answered a question, for example
    if (!isTap) return Clock::GetWatchedTime() >= priceNoticedAt;
    return *tapStart >= std::max(priceNoticedAt, uncoveredAt) && !IsStillHurrying(*tapStart);
}

// Small children often go on tapping at the same place for many seconds. If another popup has opened or closed meanwhile, their taps
// only count after a pause.
bool PurchaseGuard::IsTapIntended() {
    const auto tapStart = Input::GetTapStart();
    if (!tapStart) return true;
    const bool hasPaused = hurryingSince >= frontPopupSince;
    return *tapStart >= uncoveredAt && hasPaused && !IsStillHurrying(*tapStart);
}

}  // namespace Corvex
