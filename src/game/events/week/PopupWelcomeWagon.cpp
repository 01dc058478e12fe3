#include "game/events/week/PopupWelcomeWagon.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupWelcomeWagon)

void PopupWelcomeWagon::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, giftEffect, openGiftButton, words);
}

void PopupWelcomeWagon::OnCreate() {
    PopupBase::OnCreate();
    ASSERT_PRESENT(giftEffect, openGiftButton, words);
    openGiftButton->clicked.Add(this, &PopupWelcomeWagon::ShowWelcomeBackReward);
}

// Shows a closed gift box. It opens when the player taps the button, or presses the phone's back button.
void PopupWelcomeWagon::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<PopupWelcomeWagonData>(newData);
    if (!data) throw std::invalid_argument("PopupWelcomeWagon was opened without PopupWelcomeWagonData");
    GiftEffectData gift;
    gift.gift = {.goods = data->welcomeBackReward, .giftType = data->giftType};
    // Called when the player taps the open box. The box is part of this popup, so it needn't be closed separately.
    gift.preCloseAction = [this](const std::function<void()>& /*closeBox*/) { ClosePopup(); };
    giftEffect->SetupBox(gift);
    openGiftButton->GetObject().SetActive(true);
    words->SetActive(true);
    onBackButton = [this] { ShowWelcomeBackReward(); };
}

// Opens the gift box. The player already owns the goods.
void PopupWelcomeWagon::ShowWelcomeBackReward() {
    onBackButton = nullptr;
    openGiftButton->GetObject().SetActive(false);
    words->SetActive(false);
    giftEffect->TriggerGiftBox();
}

}  // namespace Corvex::Zuzivaz
