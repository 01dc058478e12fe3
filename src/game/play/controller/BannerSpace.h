#pragma once

#include "engine/graphics/Canvas.h"
#include "game/ads/IBannerAdIntegration.h"

namespace Corvex::Zuzivaz {

class GameView;
class InterfaceTransition;

// Keeps room below the board for a banner ad, as long as a level allows one.
class BannerSpace : public Engine::Component {
public:
    void Begin(int absoluteLevelNumber);   // a level starts
    void End();                            // it is over; the next one gets a new ad
    void ShowBannerAd();
    void Hide();

    void Describe(Engine::Fields& fields) override;

private:
    void BannerCallback(Ads::BannerResult result);
    void OnBannerLoaded();
    void UpdateBannerSpace(bool isShown);
    void MakeRoom(float height);   // it stays while the ad is hidden for a moment

    Engine::Handle<GameView> view;
    Engine::Handle<Engine::SceneObject> bannerAdGO;   // what lies behind the ad
    Engine::Handle<Engine::Transform> bottomUIAnchor;
    Engine::Handle<InterfaceTransition> bottomTransition;
    bool canShowBannerAds = false;
    bool bannerAllowed = false;
};

}  // namespace Corvex::Zuzivaz
