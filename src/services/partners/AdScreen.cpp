#include "services/partners/AdScreen.h"

#include "engine/core/Clock.h"
#include "engine/graphics/Canvas.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/RenderLayers.h"
#include "game/foundation/extensions/Translation.h"
#include "services/partners/PartnerClock.h"

namespace Services {

using Engine::Clock;

REGISTER_COMPONENT(AdScreen)
REGISTER_COMPONENT(AdBanner)

void AdScreen::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, background, picture, productText, slogan, countdown, closeButton);
}

// Starts the ad: a picture of the product, three slogans one after another, and a countdown until the player can close it.
void AdScreen::Play(const AdNetwork::Product& product, bool isRewardedVideo) {
    productId = product.id;
    isRewarded = isRewardedVideo;
    startedAt = Clock::GetRealtime();
    background->SetColor(product.color);
    picture->SetSprite(Engine::Sprite::Find(product.picture));
    productText->SetKey("ad_" + productId);
    closeButton->clicked.Add(this, &AdScreen::Leave);
    closeButton->GetObject().SetActive(false);
    ShowSlogan(/*number=*/1);
    ShowCountdown(/*secondsSinceStart=*/0);
}

// Advances the ad. Tells the game when the ad covers the screen, and when the player has earned the reward.
void AdScreen::OnUpdate() {
    PartnerScreen::OnUpdate();
    if (opened && GetComponent<Engine::CanvasGroup>()->alpha >= 1) std::exchange(opened, {})();   // once, when the ad has faded in
    const double seconds = Clock::GetRealtime() - startedAt;
    const int sloganNumber = std::min(1 + static_cast<int>(seconds / secondsPerSlogan), sloganCount);
    if (sloganNumber != shownSlogan) ShowSlogan(sloganNumber);
    ShowCountdown(seconds);
    if (seconds >= secondsUntilClose) closeButton->GetObject().SetActive(true);
    if (isRewarded && seconds >= secondsUntilReward && !wasRewardGiven) {
        wasRewardGiven = true;
        if (earned) earned();
    }
    Animate(seconds);
}

// Lets the picture swing and pulsate, and lets a new slogan pop up.
void AdScreen::Animate(double secondsSinceStart) {
    const auto time = static_cast<float>(secondsSinceStart);
    picture->GetTransform().SetLocalEuler({0, 0, 5 * std::sin(time * 2.1f)});
    picture->GetTransform().SetLocalScale(Engine::Vector3(1 + 0.04f * std::sin(time * 4.2f)));
    const float sinceSlogan = static_cast<float>(Clock::GetRealtime() - sloganAt);
    const float sloganScale = 1 - std::exp(-9 * sinceSlogan) * std::cos(14 * sinceSlogan);   // grows quickly, and swings a bit
    slogan->GetTransform().SetLocalScale(Engine::Vector3(sloganScale));
}

void AdScreen::ShowSlogan(int number) {
    shownSlogan = number;
    sloganAt = Clock::GetRealtime();
    slogan->SetKey("ad_" + productId + '_' + std::to_string(number));
}

// Shows how long the player has to wait for the reward, or for the close button if there is no reward.
void AdScreen::ShowCountdown(double secondsSinceStart) {
    const int left = static_cast<int>(std::ceil((isRewarded ? secondsUntilReward : secondsUntilClose) - secondsSinceStart));
    const bool isVisible = isRewarded || left > 0;   // the end is only worth a text if the player has earned a reward
    countdown->GetObject().GetParent()->SetActive(isVisible);
    if (!isVisible) return;
    countdown->SetText(left > 0 ? Corvex::Translate(isRewarded ? "ad_reward_in" : "ad_close_in", left)
                                : Corvex::Translate("ad_reward_earned"));
}

// Called when the player taps the button that closes an ad. Simulates a difficult case for the game: it learns at once that the ad
// is closed, but the ad stays visible for another moment.
void AdScreen::Leave() {
    const auto reportClosed = std::exchange(closed, {});
    if (!reportClosed) return;   // the player has tapped the button twice
    constexpr double secondsVisible = 0.05;
    PartnerClock::CallLater(secondsVisible, [self = Engine::Handle(this)] {   // works even if the game's time stands still
        if (self) self->Close();
    });
    reportClosed();
}

// The phone's back button does the same as the close button, once that is visible.
void AdScreen::OnBack() {
    if (closeButton->GetObject().IsActive()) Leave();
}

void AdBanner::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, background, picture, productText, slogan); }

void AdBanner::OnCreate() { GetObject().SetLayerOfTree(Engine::GetRenderLayer("Banner")); }

// Shows an ad at the bottom of the screen, with the first of the product's slogans.
void AdBanner::Show(const AdNetwork::Product& product) {
    background->SetColor(product.color);
    picture->SetSprite(Engine::Sprite::Find(product.picture));
    productText->SetKey("ad_" + product.id);
    slogan->SetKey("ad_" + product.id + "_1");
}

}  // namespace Services
