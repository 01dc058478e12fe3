#include "game/events/week/PopupWelcomeWagon.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupWelcomeWagon)

void PopupWelcomeWagon::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, giftEffect, openGiftButton, words);
}

void PopupWelcomeWagon::OnCreate() {
    PopupBase::OnCreate();
    ASSERT_PRESENT(giftEffect, openGiftButton, words);
    openGiftButton->clicked.Add(this, &PopupWelcomeWagon::ShowWelcomeBackReward);
}

// Players who come back after a long time get a gift. Shows its box, which is still closed. The player opens it with a button in
// the popup, or with the phone's back button.
void PopupWelcomeWagon::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<PopupWelcomeWagonData>(newData);
    if (!data) throw std::invalid_argument("PopupWelcomeWagon was opened without PopupWelcomeWagonData");
    GiftEffectData gift;
    gift.gift = {.goods = data->welcomeBackReward, .giftType = data->giftType};
    // Called when the player has seen what is in the box, and taps to go on. The argument would only close the box. But the box is
    // a part of this popup, and closes with it.
    gift.preCloseAction = [this](const std::function<void()>& /*closeOnlyTheBox*/) { ClosePopup(); };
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
