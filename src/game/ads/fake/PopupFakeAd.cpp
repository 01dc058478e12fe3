#include "game/ads/fake/PopupFakeAd.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Ads::Fake {

REGISTER_COMPONENT(PopupFakeAd)

void PopupFakeAd::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, normalBehaviourButton, rewardedToggle);
}

void PopupFakeAd::OnCreate() {
    PopupBase::OnCreate();
    normalBehaviourButton->clicked.Add(this, &PopupFakeAd::ClosePopup);
}

void PopupFakeAd::UpdatePopup(const Zuzivaz::PopupData& newData) {
    if (const auto data = Expect<FakeAdData>(newData)) afterAction = data->afterAction;
}

// Ends the placeholder for an ad. A switch in the popup decides whether the player has earned the reward.
void PopupFakeAd::ClosePopup() {
    const auto callback = std::exchange(afterAction, {});
    if (!callback) return;   // the popup is already closing
    const bool isEarned = rewardedToggle && rewardedToggle->IsOn();
    Close([callback, isEarned] { callback(isEarned); });
}

}  // namespace Corvex::Ads::Fake
