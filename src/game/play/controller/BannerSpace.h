#pragma once

#include "engine/graphics/Canvas.h"
#include "game/ads/IBannerAdIntegration.h"

namespace Corvex::Zuzivaz {

class GameView;
class InterfaceTransition;

// Shows a banner ad below the board, and moves the interface and the board out of its way. Some levels have no ads.
class BannerSpace : public Engine::Component {
public:
    void Begin(int absoluteLevelNumber);   // call this when a level starts
    void End();                            // call this when a level has ended; it also loads the ad for the next level
    void ShowBannerAd();
    void Hide();

    void Describe(Engine::Fields& fields) override;

private:
    void OnBannerChanged(Ads::BannerResult result);
    void WaitForNextAd();
    void OnBannerLoaded();
    Engine::Routine ShowWhenPopupsAreClosed();
    void LiftEverythingAboveBanner();
    void LowerPowerUps();
    void FitBoardAbove(float bannerHeight);   // 0 if there is no ad

    Engine::Handle<GameView> view;
    Engine::Handle<Engine::SceneObject> bannerAdGO;   // background of the ad
    Engine::Handle<Engine::Transform> bottomUIAnchor;
    Engine::Handle<InterfaceTransition> bottomTransition;
    bool mayLevelHaveAds = false;
    bool isBannerWanted = false;   // true from ShowBannerAd() until End()
};

}  // namespace Corvex::Zuzivaz
