#include "game/ads/BannerAdIntegration.h"

#include "game/ads/AdProvider.h"

namespace Corvex::Ads::AdMob {

bool BannerAdIntegration::MayShow() const {
    return provider.MayDisturbPlayer() && !provider.GetPotentialPayerInterstitialAd();
}

// A banner fires `opened` when the player taps it, and `closed` when they return to the game. The banner stays visible.
void BannerAdIntegration::OnLoaded() {
    GetAd()->Hide();
    GetAd()->opened = OnMainThread([this] { Fire(&AnalyticsHub::FireAdOpening, MakeRecord()); });
    GetAd()->closed = OnMainThread([this] { Fire(&AnalyticsHub::FireAdClosed, MakeRecord()); });
    adLoaded();
}

void BannerAdIntegration::ShowAd(const std::string& placement, Callback newCallback) {
    const auto answer = [&](BannerResult result) {
        if (newCallback) newCallback(result);
    };
    if (isAvailable) return answer(BannerResult::Available);
    if (!MayShow()) return answer(BannerResult::NotAllowed);
    if (!GetAd()) {
        Load();
        return answer(BannerResult::NotLoaded);
    }
    isAvailable = true;
    shownPlacement = placement;
    callback = newCallback;
    Fire(&AnalyticsHub::FireAdShowAttempt, MakeRecord());
    showingAdChanged(true);
    Report(BannerResult::Available);
}

void BannerAdIntegration::Report(BannerResult result) const {
    const auto current = callback;   // a copy, because the callback may call ShowAd(), which replaces `callback`
    if (current) current(result);
}

void BannerAdIntegration::Show() {
    if (!isAvailable) return;
    Log("Show");
    GetAd()->Show();
    Report(BannerResult::Shown);
}

void BannerAdIntegration::Hide() {
    if (!isAvailable) return;
    Log("Hide");
    GetAd()->Hide();
    Report(BannerResult::Hidden);
}

void BannerAdIntegration::Destroy() {
    if (isAvailable) DestroyLoadedAds();
}

void BannerAdIntegration::DestroyLoadedAds() {
    if (GetAd()) Log("Destroy");
    DropAd();
    if (!std::exchange(isAvailable, false)) return;
    showingAdChanged(false);
    if (const auto last = std::exchange(callback, {})) last(BannerResult::Destroyed);
}

Engine::Rect BannerAdIntegration::GetRect() const {
    return isAvailable ? Engine::Rect{{0, 0}, GetAd()->GetSize()} : Engine::Rect{};
}

}  // namespace Corvex::Ads::AdMob
