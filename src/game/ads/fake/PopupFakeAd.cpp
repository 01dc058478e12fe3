#include "game/ads/fake/PopupFakeAd.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Ads::Fake {

REGISTER_COMPONENT(PopupFakeAd)

void PopupFakeAd::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, normalBehaviourButton, rewardedToggle);
}

void PopupFakeAd::OnCreate() {
    PopupBase::OnCreate();
    normalBehaviourButton->clicked.Add(this, &PopupFakeAd::ClosePU);
}

void PopupFakeAd::UpdatePopup(const Zuzivaz::PopupData& newData) {
    if (const auto data = Expect<FakeAdData>(newData)) afterAction = data->afterAction;
}

void PopupFakeAd::ClosePU() {
    const auto act = std::exchange(afterAction, {});
    if (!act) return;   // the popup is already closing
    const bool isEarned = rewardedToggle && rewardedToggle->IsOn();
    Close([act, isEarned] { act(isEarned); });
}

}  // namespace Corvex::Ads::Fake
