#pragma once

#include "game/ads/AdLoader.h"
#include "game/ads/IBannerAdIntegration.h"

namespace Corvex::Ads::AdMob {

class BannerAdIntegration : public AdLoader, public IBannerAdIntegration {
public:
    explicit BannerAdIntegration(AdProvider& provider) : AdLoader(provider, AdType::Banner) {}

    bool AllowShow() const override { return MayShow(); }
    bool IsLoading() const override { return IsBusy(); }
    bool IsLoaded() const override { return GetAd() != nullptr; }
    bool IsShowingAd() const override { return isInUse; }
    bool IsAvailable() const override { return isInUse; }

    void ShowAd(const std::string& placement, Callback callback) override;
    void Show() override;
    void Hide() override;
    void Destroy() override;
    void LoadAd() override { Load(); }
    void DestroyLoadedAds() override;

    Engine::Rect GetRect() const override;

protected:
    bool MayShow() const override;

private:
    std::string GetPlacement() const override { return isInUse ? shownPlacement : ""; }
    void OnLoaded() override;
    void OnMessage(const std::string& message) override { messageLogged(message); }
    void Report(BannerResult result) const;

    bool isInUse = false;   // true from ShowAd() until the banner is destroyed, even while the banner is hidden
    std::string shownPlacement;
    Callback callback;
};

}  // namespace Corvex::Ads::AdMob
