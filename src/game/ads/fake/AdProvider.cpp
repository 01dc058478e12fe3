#include "game/ads/fake/AdProvider.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Ads::Fake {

REGISTER_COMPONENT_AS(FakeAdProvider, AdProvider)

void AdProvider::OnCreate() {
    banner = std::make_unique<BannerAdIntegration>();
    interstitial = std::make_unique<InterstitialAdIntegration>(*this);
    rewarded = std::make_unique<RewardedAdIntegration>(*this);
    const auto update = [this](bool) { showingFullscreenAdChanged(IsShowingFullscreenAd()); };   // one event for both types
    interstitial->showingAdChanged.Add(update);
    rewarded->showingAdChanged.Add(update);
}

// Starts at once. This provider shows placeholders instead of ads, so there is nothing that needs the player's consent.
Engine::Routine AdProvider::StartWithConsent() {
    banner->LoadAd();
    interstitial->LoadAd();
    rewarded->LoadAd();
    initialized = true;
    UserSettings& settings = GetPlayer().GetSettings();
    settings.IsPayerChanged().Add(*this, [this, &settings](Setting<>&) {
        if (!settings.GetIsPayer()) return;
        // Most payers only see videos that they ask for. If the configuration allows other ads for them, ShowAd() loads new ones.
        banner->DestroyLoadedAds();
        interstitial->DestroyLoadedAds();
    });
    co_return;
}

}  // namespace Corvex::Ads::Fake
