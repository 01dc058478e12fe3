#include "game/ads/BannerAdIntegration.h"

#include "game/ads/AdProvider.h"

namespace Corvex::Ads::AdMob {

bool BannerAdIntegration::MayShow() const {
    return provider.MayDisturbPlayer() && !provider.GetPotentialPayerInterstitialAd();
}

// A tap on it opens a page, and the player comes back: it stays.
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
    Tell(BannerResult::Available);
}

void BannerAdIntegration::Tell(BannerResult result) const {
    if (const auto told = callback) told(result);   // a copy: it may ask for another
}

void BannerAdIntegration::Show() {
    if (!isAvailable) return;
    Log("Show");
    GetAd()->Show();
    Tell(BannerResult::Shown);
}

void BannerAdIntegration::Hide() {
    if (!isAvailable) return;
    Log("Hide");
    GetAd()->Hide();
    Tell(BannerResult::Hidden);
}

void BannerAdIntegration::Destroy() {
    if (isAvailable) DestroyLoadedAds();
}

void BannerAdIntegration::DestroyLoadedAds() {
    if (GetAd()) Log("Destroy");
    DropAd();
    if (!std::exchange(isAvailable, false)) return;
    showingAdChanged(false);
    if (const auto told = std::exchange(callback, {})) told(BannerResult::Destroyed);
}

Engine::Rect BannerAdIntegration::GetRect() const {
    return isAvailable ? Engine::Rect{{0, 0}, GetAd()->GetSize()} : Engine::Rect{};
}

}  // namespace Corvex::Ads::AdMob
