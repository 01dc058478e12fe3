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
    AUTHORED(fields, background, picture, productText, slogan, countdown, closeButton);
}

void AdScreen::Play(const AdNetwork::Product& product, bool videoPays) {
    productId = product.id;
    pays = videoPays;
    startedAt = Clock::GetRealtime();
    background->SetColor(product.color);
    picture->SetSprite(Engine::Sprite::Find(product.picture));
    productText->SetKey("ad_" + productId);
    closeButton->clicked.Add(this, &AdScreen::Leave);
    closeButton->GetObject().SetActive(false);
    ShowSlogan(1);
    ShowCountdown(0);
}

void AdScreen::OnUpdate() {
    PartnerScreen::OnUpdate();
    if (opened && GetComponent<Engine::CanvasGroup>()->alpha >= 1) std::exchange(opened, {})();
    const double seconds = Clock::GetRealtime() - startedAt;
    const int number = std::min(1 + static_cast<int>(seconds / secondsUntilClose), sloganCount);
    if (number != shownSlogan) ShowSlogan(number);
    ShowCountdown(seconds);
    if (seconds >= secondsUntilClose) closeButton->GetObject().SetActive(true);
    if (pays && seconds >= secondsUntilReward && !std::exchange(isEarned, true) && earned) earned();

    const auto time = static_cast<float>(seconds);
    picture->GetTransform().SetLocalEuler({0, 0, 5 * std::sin(time * 2.1f)});
    picture->GetTransform().SetLocalScale(Engine::Vector3(1 + 0.04f * std::sin(time * 4.2f)));
    const float sinceSlogan = static_cast<float>(Clock::GetRealtime() - sloganAt);
    const float pop = 1 - std::exp(-9 * sinceSlogan) * std::cos(14 * sinceSlogan);
    slogan->GetTransform().SetLocalScale(Engine::Vector3(pop));
}

void AdScreen::ShowSlogan(int number) {
    shownSlogan = number;
    sloganAt = Clock::GetRealtime();
    slogan->SetKey("ad_" + productId + '_' + std::to_string(number));
}

void AdScreen::ShowCountdown(double seconds) {
    const int left = static_cast<int>(std::ceil((pays ? secondsUntilReward : secondsUntilClose) - seconds));
    countdown->GetObject().GetParent()->SetActive(pays || left > 0);
    countdown->SetText(left > 0 ? Corvex::Translate(pays ? "ad_reward_in" : "ad_close_in", left)
                                : Corvex::Translate("ad_reward_earned"));
}

// Tells the game that the ad is closed, and closes this screen a moment later. Uses PartnerClock, because the game's time
// may stand still.
void AdScreen::Leave() {
    if (const auto tell = std::exchange(closed, {})) {
        PartnerClock::After(0.05, [self = Engine::Handle(this)] {
            if (self) self->Close();
        });
        tell();
    }
}

void AdBanner::Describe(Engine::Fields& fields) { AUTHORED(fields, background, picture, productText, slogan); }

void AdBanner::OnCreate() { GetObject().SetLayerOfTree(Engine::GetRenderLayer("Banner")); }

void AdBanner::Show(const AdNetwork::Product& product) {
    background->SetColor(product.color);
    picture->SetSprite(Engine::Sprite::Find(product.picture));
    productText->SetKey("ad_" + product.id);
    slogan->SetKey("ad_" + product.id + "_1");
}

}  // namespace Services
