#include "game/store/purchases/PurchaseGuard.h"

#include "engine/core/Clock.h"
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

const void* frontPopup = nullptr;   // only to notice when another popup is in front
double frontPopupSince = 0;         // see Clock::GetWatchedTime()

}  // namespace

// Tells Input when popups, gifts and ads cover the prices on the screen.
void PurchaseGuard::Update() {
    if (PopupManager::IsNull()) return;
    const PopupManager& popups = PopupManager::GetInstance();
    constexpr double popupOpens = 0.2, giftCloses = 0.5, adCloses = 0.5;   // seconds until the player can read a price
    const void* popup = popups.GetCurrentPopup().Get();
    if (popup != frontPopup) {
        frontPopup = popup;
        frontPopupSince = Clock::GetWatchedTime();
        Input::CoverScreen(popupOpens);
    }
    // Players tap anywhere to open and close a gift, and often once too often. If there is a price behind the gift, these taps
    // mustn't buy anything.
    if (popups.GetPopup<Zuzivaz::GiftEffect>()) Input::CoverScreen(giftCloses);
    // When a video ends, the shop may show a price at the place of the button that has started the video. Players who tap there
    // again, to watch another one, mustn't buy anything.
    if (DataFramework::Get<Ads::IAdProvider>()->IsShowingFullscreenAd()) Input::CoverScreen(adCloses);
}

void PurchaseGuard::OnPriceShown(double fadeDuration) {
    priceNoticedAt = Clock::GetWatchedTime() + fadeDuration + Input::reactionTime;
}

// Called when the player buys something. Returns false if their tap began before they had time to notice the price. Then they
// probably wanted to press something else, and mustn't pay.
bool PurchaseGuard::HasPlayerSeenPrice() const {
    const double now = Clock::GetWatchedTime();
    const double decidedAt = Input::GetTapStart().value_or(now);   // empty if a question has come in between
    return decidedAt >= priceNoticedAt && Input::IsTapAimed();
}

// Small children often go on tapping at the same place for many seconds, but IsTapAimed() ignores their taps only for one. If
// another popup has opened or closed meanwhile, they only count after a pause.
bool PurchaseGuard::IsTapIntended() {
    const bool isTap = Input::GetTapStart().has_value();
    const bool hasPaused = Input::GetTapSeriesStart() >= frontPopupSince;
    return !isTap || (Input::IsTapAimed() && hasPaused);
}

}  // namespace Corvex
