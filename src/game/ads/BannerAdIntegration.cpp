#include "game/ads/BannerAdIntegration.h"

#include "game/ads/AdProvider.h"

namespace Corvex::Ads::AdMob {

bool BannerAdIntegration::MayShow() const {
    return provider.MayDisturbPlayer() && !provider.IsPotentialPayer();
}

// Prepares a banner that was just loaded. It fires `opened` when the player taps it, and `closed` when they return to the game.
// Neither hides the banner.
void BannerAdIntegration::OnLoaded() {
    GetAd()->Hide();   // until Show()
    GetAd()->opened = OnMainThread([this] { Fire(&AnalyticsHub::FireAdOpening, MakeRecord()); });
    GetAd()->closed = OnMainThread([this] { Fire(&AnalyticsHub::FireAdClosed, MakeRecord()); });
    adLoaded();
}

// Prepares the banner, an ad below the level. In spite of its name, this function doesn't show it yet: the game does that later,
// with Show(). `newCallback` gets the result, and is called again each time the banner is shown, hidden or destroyed.
void BannerAdIntegration::ShowAd(const std::string& placement, Callback newCallback) {
    const auto answer = [&](BannerResult result) {
        if (newCallback) newCallback(result);
    };
    if (isInUse) return answer(BannerResult::Available);       // it was prepared before, and keeps the callback from then
    if (!MayShow()) return answer(BannerResult::NotAllowed);   // for example because the player has paid for something
    if (!GetAd()) {
        Load();   // for the next time
        return answer(BannerResult::NotLoaded);
    }
    isInUse = true;
    shownPlacement = placement;
    callback = newCallback;
    Fire(&AnalyticsHub::FireAdShowAttempt, MakeRecord());
    showingAdChanged(true);
    Report(BannerResult::Available);   // calls `callback`
}

void BannerAdIntegration::Report(BannerResult result) const {
    const auto current = callback;   // a copy, because the callback may call ShowAd(), which replaces `callback`
    if (current) current(result);
}

// Shows the banner that ShowAd() has prepared.
void BannerAdIntegration::Show() {
    if (!isInUse) return;   // there is no banner now
    Log("Show");
    GetAd()->Show();
    Report(BannerResult::Shown);
}

// Hides the banner, but keeps it, so that Show() can show it again.
void BannerAdIntegration::Hide() {
    if (!isInUse) return;   // there is no banner now
    Log("Hide");
    GetAd()->Hide();
    Report(BannerResult::Hidden);
}

void BannerAdIntegration::Destroy() {
    if (isInUse) DestroyLoadedAds();
}

// Removes the banner, and tells the caller of ShowAd(). Before ShowAd(), only drops the ad that was loaded for the banner.
void BannerAdIntegration::DestroyLoadedAds() {
    if (GetAd()) Log("Destroy");
    DropAd();
    if (!isInUse) return;
    isInUse = false;
    showingAdChanged(false);
    const Callback lastCallback = std::exchange(callback, {});
    if (lastCallback) lastCallback(BannerResult::Destroyed);
}

Engine::Rect BannerAdIntegration::GetRect() const {
    return isInUse ? Engine::Rect{{0, 0}, GetAd()->GetSize()} : Engine::Rect{};
}

}  // namespace Corvex::Ads::AdMob
