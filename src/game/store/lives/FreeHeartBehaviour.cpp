#include "game/store/lives/FreeHeartBehaviour.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/foundation/extensions/Translation.h"
#include "game/store/lives/FreeHeartAdManager.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(FreeHeartBehaviour)

void FreeHeartBehaviour::Describe(Engine::Fields& fields) { AUTHORED(fields, descriptionText, button, adBehaviour); }

void FreeHeartBehaviour::OnCreate() { button->clicked.Add(this, &FreeHeartBehaviour::OnFreeHeartButtonPressed); }

// Shows the countdown until the next free life, or that the player can get one now by watching a video. If neither is true,
// for example because the player has all lives, shows how many lives a video gives.
void FreeHeartBehaviour::OnUpdate() {
    const bool isAvailable = FreeHeart::IsPossible();
    std::string text = FreeHeart::GetCountdown();
    if (text.empty()) {
        text = isAvailable ? Translate("pu_newHearts_available") : fmt::format("+{}", FreeHeart::GetBundle()[GoodType::Heart]);
    }
    if (descriptionText->GetText() != text) descriptionText->SetText(text);
    button->SetInteractable(isAvailable);
}

// Shows the video. The player gets the life as soon as they have earned it, but the counter only shows it after the video.
void FreeHeartBehaviour::OnFreeHeartButtonPressed() {
    const auto uncountedLife = std::make_shared<CommandLibrary::Token>();   // hides the life from the counter until it is released
    adBehaviour->StartAd(
        RewardedVideoType::FreeHeart,
        /*grant=*/[uncountedLife, bundle = FreeHeart::GetBundle()] {
            *uncountedLife = FreeHeart::Grant(AnalyticsDataDispatching::ItemReceivedReason::FreeHeartBehaviour, bundle);
        },
        /*onAdFinished=*/[uncountedLife](bool /*isRewarded*/) { *uncountedLife = nullptr; });
}

}  // namespace Corvex::Zuzivaz
