#include "game/play/controller/BannerSpace.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "game/ads/IAdProvider.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/play/views/GameView.h"
#include "game/popups/framework/PopupManager.h"
#include "game/widgets/motion/InterfaceTransition.h"

namespace Corvex::Zuzivaz {

using Ads::BannerResult;

REGISTER_COMPONENT(BannerSpace)

namespace {

constexpr float margin = 20;   // space above the ad, in pixels
constexpr Engine::Vector2 placeWithoutBanner = {0, -50};   // of bottomUIAnchor; the power-ups then touch the edge of the screen

Ads::IBannerAdIntegration& GetBanner() { return DataFramework::Get<Ads::IAdProvider>()->GetBanner(); }

}  // namespace

void BannerSpace::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, view, bannerAdGO, bottomUIAnchor, bottomTransition);
}

// Called when a level starts. The board uses the whole screen until an ad appears below it. Some levels never have ads.
void BannerSpace::Begin(int absoluteLevelNumber) {
    bannerAdGO->SetActive(false);
    view->SetBannerSize(0);
    // "benner" is misspelt in the files of the configuration, too.
    const auto levelsWithoutAds = FindConfigValue(&ConfigurationDelta::bennerAdBlockedLevels);
    const bool areAdsTurnedOn = !levelsWithoutAds.empty();   // a configuration without this list turns all banner ads off
    const bool isLevelWithoutAds = std::ranges::find(levelsWithoutAds, absoluteLevelNumber) != levelsWithoutAds.end();
    mayLevelHaveAds = areAdsTurnedOn && !isLevelWithoutAds;
}

// Asks for a banner ad. If none is loaded yet, the ad appears later.
void BannerSpace::ShowBannerAd() {
    if (!mayLevelHaveAds) return;
    isBannerWanted = true;
    GetBanner().ShowAd("Game", [self = Engine::Handle(this)](BannerResult result) {
        if (self) self->OnBannerChanged(result);
    });
}

void BannerSpace::Hide() {
    GetBanner().Hide();
}

// Called when the level is over. Removes the banner ad.
void BannerSpace::End() {
    isBannerWanted = false;
    GetBanner().Hide();
    GetBanner().Destroy();
    GetBanner().LoadAd();   // for the next level
}

// Called each time the banner ad below the board is loaded, appears or disappears. An ad needs space, so the power-ups move up, and
// the board gets smaller.
void BannerSpace::OnBannerChanged(BannerResult result) {
    const bool isLevelOver = !isBannerWanted;
    switch (result) {
        case BannerResult::Available:
            if (isLevelOver) return;   // the ad has been loaded too late
            bannerAdGO->SetActive(true);
            GetBanner().Show();   // calls this function again, with BannerResult::Shown
            return;
        case BannerResult::Shown: return LiftEverythingAboveBanner();
        case BannerResult::Hidden:   // for example while the pause menu is open
            // The board stays small, because the ad usually returns soon.
            return LowerPowerUps();
        default:   // There is no ad at the moment.
            LowerPowerUps();
            if (!isLevelOver) FitBoardAbove(/*bannerHeight=*/0);   // the board gets the whole space again
            WaitForNextAd();
    }
}

void BannerSpace::WaitForNextAd() {
    GetBanner().adLoaded.Remove(this, &BannerSpace::OnBannerLoaded);   // otherwise a second call would add the listener twice
    GetBanner().adLoaded.Add(this, &BannerSpace::OnBannerLoaded);
}

void BannerSpace::OnBannerLoaded() {
    GetBanner().adLoaded.Remove(this, &BannerSpace::OnBannerLoaded);
    StartRoutine(ShowWhenPopupsAreClosed());
}

// Banner ads are hidden while a popup is open, for example the pause menu. So an ad that is loaded meanwhile has to wait.
Engine::Routine BannerSpace::ShowWhenPopupsAreClosed() {
    co_await Engine::Until{[] { return Popup::PopupManager::GetInstance().IsClear(); }};
    // Some popups call ShowBannerAd() when they close, so the ad may already be visible.
    if (isBannerWanted && !GetBanner().IsAvailable()) ShowBannerAd();
}

// Moves the power-ups back to the lower edge of the screen, where the ad was.
void BannerSpace::LowerPowerUps() {
    bannerAdGO->SetActive(false);
    bottomTransition->UpdateTransition(bottomUIAnchor, placeWithoutBanner);
}

// Moves the power-ups above the ad, and makes the board smaller.
void BannerSpace::LiftEverythingAboveBanner() {
    bannerAdGO->SetActive(true);
    const float height = GetBanner().GetRect().size.y;
    const float scale = Engine::Canvas::GetScaleFactor();
    // Without an ad, the anchor of the power-ups is at -50, see placeWithoutBanner. From there to 0, it already rises by about half
    // of the ad's height. So this only adds the other half.
    bottomTransition->UpdateTransition(bottomUIAnchor, {0, (height * 0.5f + margin) / scale});
    FitBoardAbove((height + margin) / scale);
}

// Changes the size of the board, and lets the camera come as close as possible again. The board, the camera and the power-ups all
// move at the same time. Otherwise the tiles would jump away from the player's finger, or the power-ups would cover some of them.
void BannerSpace::FitBoardAbove(float bannerHeight) {
    const double duration = bottomTransition->GetTransitionDuration();
    view->SetBannerSize(bannerHeight, duration);
    GetComponent<GameController>()->RefitBoard(duration);
}

}  // namespace Corvex::Zuzivaz
