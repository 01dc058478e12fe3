#pragma once

#include "engine/scene/Component.h"
#include "game/ads/IAdProvider.h"

namespace Corvex::Ads::AdMob {

// The networks are still to come: there is no ad of any kind.
class AdProvider : public Engine::Component, public IAdProvider {
public:
    IBannerAdIntegration* GetBanner() const override { return nullptr; }
    IInterstitialAdIntegration* GetInterstitial() const override { return nullptr; }
    IRewardedAdIntegration* GetRewarded() const override { return nullptr; }
};

}  // namespace Corvex::Ads::AdMob
