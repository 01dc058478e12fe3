#include "game/ads/fake/FakeAds.h"

#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "game/ads/fake/PopupFakeAd.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Ads::Fake {

template <class Interface>
constexpr bool hasReward = requires { Interface::Result::Rewarded; };

template <class Interface>
bool AdIntegration<Interface>::AllowShow() const {
    const UserSettings& settings = GetPlayer().GetSettings();
    return hasReward<Interface> || !settings.GetIsPayer() || settings.SeesAdsAgain();
}

// Returns true if the ad can be shown now. Otherwise calls `callback` with the reason, and loads an ad for the next time.
template <class Interface>
bool AdIntegration<Interface>::BeginOrRefuse(const Callback& callback) {
    const bool isAllowed = AllowShow() && !isShowing;
    if (isAllowed && isLoaded) {
        isShowing = true;
        this->showingAdChanged(true);
        return true;
    }
    if (isAllowed) LoadAd();
    if (callback) callback(isAllowed ? Result::NotLoaded : Result::NotAllowed);
    return false;
}

template <class Interface>
void AdIntegration<Interface>::ForgetAd() {
    isLoaded = false;
    if (std::exchange(isShowing, false)) this->showingAdChanged(false);
}

// This build has no ad network, so a popup takes the place of the ad. If the popup can't open, the ad counts as closed without a
// reward, so that the game goes on.
template <class Interface>
void FullScreenAd<Interface>::ShowAd(const std::string&, typename Interface::Callback callback) {
    if (!this->BeginOrRefuse(callback)) return;   // has told the callback why
    const auto end = [this, life = Engine::Life(owner), callback](bool isEarned) {
        using Result = typename Interface::Result;
        if (life.IsOver() || !this->IsShowingAd()) return;   // the owner was destroyed, or the ad has already ended
        this->ForgetAd();
        this->LoadAd();   // for the next time
        if constexpr (hasReward<Interface>) {
            if (isEarned && callback) callback(Result::Rewarded);   // like a real ad, which reports the reward before its end
        }
        if (callback) callback(Result::Closed);
    };
    FakeAdData data;
    data.afterAction = end;
    data.onSilentError = data.onUnopenable = [end] { end(false); };   // one of them is called if the popup can't open
    auto& popups = Popup::PopupManager::GetInstance();
    popups.ShowPopup(popups.TakePopup(hasReward<Interface> ? "PopupFakeRewardedAd" : "PopupFakeInterstitialAd"),
                     Popup::OpenFlags::None, data);
}

template class AdIntegration<IBannerAdIntegration>;
template class AdIntegration<IInterstitialAdIntegration>;
template class AdIntegration<IRewardedAdIntegration>;
template class FullScreenAd<IInterstitialAdIntegration>;
template class FullScreenAd<IRewardedAdIntegration>;

// --- BannerAdIntegration

BannerAdIntegration::~BannerAdIntegration() {
    if (strip) strip->Destroy();
}

// The banner is an ad below the level. This build has no ad network, so this function creates a placeholder for it. In spite of its
// name, the function doesn't show it yet: the game does that later, with Show(). `newCallback` gets the result, and is called again
// each time the banner is shown, hidden or destroyed.
void BannerAdIntegration::ShowAd(const std::string&, Callback newCallback) {
    const bool hasBanner = IsShowingAd();   // also true if it is hidden
    if (hasBanner) {
        if (newCallback) newCallback(BannerResult::Available);
        return;
    }
    const bool isRefused = !BeginOrRefuse(newCallback);
    if (isRefused) return;   // `newCallback` already knows the reason
    strip = Engine::SceneObject::Instantiate("FakeBanner");
    strip->KeepAcrossScenes();   // levels and the map are different scenes
    strip->SetActive(false);
    callback = std::move(newCallback);
    if (callback) callback(BannerResult::Available);
}

void BannerAdIntegration::SetVisible(bool isVisible) {
    if (!IsAvailable()) return;
    strip->SetActive(isVisible);
    const Callback current = callback;   // a copy, because the callback may call ShowAd(), which replaces `callback`
    if (current) current(isVisible ? BannerResult::Shown : BannerResult::Hidden);
}

void BannerAdIntegration::Destroy() {
    if (IsAvailable()) DestroyLoadedAds();
}

// Throws the banner away, an ad below the level. If it was only loaded so far, there is nothing on the screen to destroy.
void BannerAdIntegration::DestroyLoadedAds() {
    const bool hasBanner = IsShowingAd();   // also true if it is hidden
    if (!hasBanner) return ForgetAd();
    strip->Destroy();
    const Callback callbackOfBanner = std::exchange(callback, {});   // from ShowAd()
    ForgetAd();
    if (callbackOfBanner) callbackOfBanner(BannerResult::Destroyed);
}

Engine::Rect BannerAdIntegration::GetRect() const {
    if (!IsAvailable()) return {};
    const float height = strip->Find("Strip")->GetTransform().GetSize().y;
    return {{0, 0}, {Engine::Screen::GetSize().x, height * Engine::Canvas::GetScaleFactor()}};
}

}  // namespace Corvex::Ads::Fake
