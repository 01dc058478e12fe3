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

void FreeHeartBehaviour::OnUpdate() {
    const bool isWatchable = FreeHeart::IsPossible();
    std::string text = FreeHeart::GetCountdown();
    if (text.empty()) {
        text = isWatchable ? Translate("pu_newHearts_available") : fmt::format("+{}", FreeHeart::GetBundle()[GoodType::Heart]);
    }
    if (descriptionText->GetText() != text) descriptionText->SetText(text);
    button->SetInteractable(isWatchable);
}

void FreeHeartBehaviour::OnFreeHeartButtonPressed() {
    const auto onHold = std::make_shared<CommandLibrary::Token>();
    adBehaviour->StartAd(
        RewardedVideoType::FreeHeart,
        [onHold, bundle = FreeHeart::GetBundle()] {
            *onHold = FreeHeart::Grant(AnalyticsDataDispatching::ItemReceivedReason::FreeHeartBehaviour, bundle);
        },
        [onHold](bool) { *onHold = nullptr; });
}

}  // namespace Corvex::Zuzivaz
