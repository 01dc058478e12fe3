#include "game/play/controller/BannerSpace.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "game/ads/IAdProvider.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/play/views/GameView.h"
#include "game/widgets/motion/InterfaceTransition.h"

namespace Corvex::Zuzivaz {

using Ads::BannerResult;

REGISTER_COMPONENT(BannerSpace)

namespace {

constexpr float margin = 20;   // space above the ad, in pixels
constexpr Engine::Vector2 placeWithoutBanner = {0, -50};

Ads::IBannerAdIntegration& GetBanner() { return DataFramework::Get<Ads::IAdProvider>()->GetBanner(); }

}  // namespace

void BannerSpace::Describe(Engine::Fields& fields) {
    AUTHORED(fields, view, bannerAdGO, bottomUIAnchor, bottomTransition);
}

// `blocked` lists the levels without ads. An empty list turns off the ads in all levels.
void BannerSpace::Begin(int absoluteLevelNumber) {
    bannerAdGO->SetActive(false);
    view->SetBannerSize(0);
    const auto blocked = FindConfigValue(&ConfigurationDelta::bennerAdBlockedLevels);
    canShowBannerAds = !blocked.empty() && std::ranges::find(blocked, absoluteLevelNumber) == blocked.end();
}

void BannerSpace::ShowBannerAd() {
    if (!canShowBannerAds) return;
    bannerAllowed = true;
    GetBanner().ShowAd("Game", [self = Engine::Handle(this)](BannerResult result) {
        if (self) self->BannerCallback(result);
    });
}

void BannerSpace::Hide() {
    GetBanner().Hide();
}

void BannerSpace::End() {
    bannerAllowed = false;
    GetBanner().Hide();
    GetBanner().Destroy();
    GetBanner().LoadAd();
}

void BannerSpace::BannerCallback(BannerResult result) {
    switch (result) {
        case BannerResult::Available:
            if (!bannerAllowed) return;
            bannerAdGO->SetActive(true);
            GetBanner().Show();
            return;
        case BannerResult::Shown: return UpdateBannerSpace(true);
        case BannerResult::Hidden: return UpdateBannerSpace(false);
        default:
            UpdateBannerSpace(false);
            if (bannerAllowed) MakeRoom(0);
            GetBanner().adLoaded.Remove(this, &BannerSpace::OnBannerLoaded);
            GetBanner().adLoaded.Add(this, &BannerSpace::OnBannerLoaded);
    }
}

void BannerSpace::OnBannerLoaded() {
    GetBanner().adLoaded.Remove(this, &BannerSpace::OnBannerLoaded);
    if (bannerAllowed) ShowBannerAd();
}

void BannerSpace::UpdateBannerSpace(bool isShown) {
    bannerAdGO->SetActive(isShown);
    if (!isShown) {
        bottomTransition->UpdateTransition(bottomUIAnchor, placeWithoutBanner);
        return;
    }
    const float height = GetBanner().GetRect().size.y;
    const float scale = Engine::Canvas::GetScaleFactor();
    bottomTransition->UpdateTransition(bottomUIAnchor, {0, (height * 0.5f + margin) / scale});
    MakeRoom((height + margin) / scale);
}

void BannerSpace::MakeRoom(float height) {
    view->SetBannerSize(height);
    GetComponent<GameController>()->RefitBoard();
}

}  // namespace Corvex::Zuzivaz
