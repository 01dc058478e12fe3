#include "game/spare/FreeHeartBehaviour.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/foundation/extensions/Translation.h"
#include "game/store/lives/FreeHeartAdManager.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(FreeHeartBehaviour)

void FreeHeartBehaviour::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, descriptionText, button, adBehaviour); }

void FreeHeartBehaviour::OnCreate() { button->clicked.Add(this, &FreeHeartBehaviour::OnFreeHeartButtonPressed); }

// Players can get a life for watching a video, and then have to wait until the next one. Updates the button that starts the video,
// and the text beside it.
void FreeHeartBehaviour::OnUpdate() {
    const bool isAvailable = FreeHeart::IsPossible();
    std::string text = FreeHeart::GetCountdown();   // empty if the player needn't wait
    if (text.empty() && isAvailable) {
        text = Translate("pu_newHearts_available");
    } else if (text.empty()) {   // for example if the player already has all lives
        const int livesForVideo = FreeHeart::GetBundle()[GoodType::Heart];
        text = fmt::format("+{}", livesForVideo);
    }
    if (descriptionText->GetText() != text) descriptionText->SetText(text);
    button->SetInteractable(isAvailable);
}

// Called when the player wants to watch a video to get a life. The player gets it while the video is still running, and can't see
// the counter for lives. So the counter only shows the new life after the video.
void FreeHeartBehaviour::OnFreeHeartButtonPressed() {
    const auto hiddenLife = std::make_shared<CommandLibrary::Token>();   // while this token exists, the counter hides the new life
    const auto grantLife = [hiddenLife, bundle = FreeHeart::GetBundle()] {
        *hiddenLife = FreeHeart::Grant(AnalyticsDataDispatching::ItemReceivedReason::FreeHeartBehaviour, bundle);
    };
    const auto onVideoClosed = [hiddenLife](bool /*isRewarded*/) { *hiddenLife = nullptr; };
    adBehaviour->StartAd(RewardedVideoType::FreeHeart, grantLife, onVideoClosed);
}

}  // namespace Corvex::Zuzivaz
