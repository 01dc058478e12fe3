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
    const auto forward = [this](bool) { showingFullscreenAdChanged(IsShowingFullscreenAd()); };
    interstitial->showingAdChanged.Add(forward);
    rewarded->showingAdChanged.Add(forward);
}

Engine::Routine AdProvider::StartWithConsent() {
    banner->LoadAd();
    interstitial->LoadAd();
    rewarded->LoadAd();
    initialized = true;
    UserSettings& settings = GetPlayer().GetSettings();
    settings.IsPayerChanged().Add(*this, [this, &settings](Setting<>&) {
        if (!settings.GetIsPayer()) return;
        banner->DestroyLoadedAds();
        interstitial->DestroyLoadedAds();
    });
    co_return;
}

}  // namespace Corvex::Ads::Fake
