#include "game/store/piggybank/GiftEffectPiggyBank.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/popups/framework/PopupFastForward.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(GiftEffectPiggyBank)

void GiftEffectPiggyBank::Describe(Engine::Fields& fields) {
    GiftEffect::Describe(fields);
    LIST_FIELDS(fields, additionalGiftBoxPrefab);
    fields("rotationDistanceUp", upperCounterDistance);
    fields("rotationDistanceDown", lowerCounterDistance);
}

// Called when the player has opened their piggy bank during a sale. They get the gold that was in it, and additional gold from the
// sale. Two counters show these amounts, one above the other. Each counter belongs to a gift box, so this creates a second box.
// Only the first box is visible. It looks like a piggy bank.
void GiftEffectPiggyBank::UpdatePopup(const PopupData& newData) {
    GiftEffect::UpdatePopup(newData);   // prepares the first box
    RemoveAdditionalBox();              // from the last time
    giftBox->SetCounterDistance(upperCounterDistance);
    additionalGiftBox = Engine::SceneObject::Instantiate(additionalGiftBoxPrefab, giftBox->GetTransform().GetParent());
    additionalGiftBox->GetTransform().SetLocalScale(giftBox->GetTransform().GetLocalScale());
    additionalGiftBox->SetCounterDistance(lowerCounterDistance);
    additionalGiftBox->SetGiftType(effectData->gift.giftType);
    additionalGiftBox->RemoveClickTarget();   // the player can't tap a box that they don't see
    additionalGiftBox->DeactivateBox();       // hides the box, but not its counter
}

// Opens the piggy bank. When its gold has been counted, shows the additional gold from the sale. A tap speeds everything up.
CommandEnumerator GiftEffectPiggyBank::Present() {
    constexpr double countingSeconds = 3.2;
    const auto data = std::dynamic_pointer_cast<GiftEffectDataPiggy>(effectData);
    const CommandLibrary::Token fastForward = OfferFastForward(*this);
    co_yield DropGiftBox();
    OpenBox(*giftBox, data->gift, {});
    co_yield Commands::WaitForSeconds(countingSeconds);
    additionalGiftBox->GetObject().SetActive(true);
    OpenBox(*additionalGiftBox, data->additionalGift, [self = Engine::Handle(this)] {
        if (self) self->MakePuClosable();
    });
    co_yield WaitUntilClosable();
}

void GiftEffectPiggyBank::OpenBox(GiftBox& box, const GiftData& gift, std::function<void()> afterwards) {
    box.Open(gift.goods, {.particleReferenceCanvas = GetComponent<Engine::Canvas>(), .isPiggyGift = true}, std::move(afterwards));
}

void GiftEffectPiggyBank::ClosePopup() {
    if (additionalGiftBox) additionalGiftBox->EndGlow();
    GiftEffect::ClosePopup();
}

// The gold from the piggy bank and the additional gold from the sale both fly to the gold counter.
void GiftEffectPiggyBank::OnLeaving() {
    const auto data = std::dynamic_pointer_cast<GiftEffectDataPiggy>(effectData);
    if (additionalGiftBox && data) SendGoods(*additionalGiftBox, data->additionalGift.goods);
    GiftEffect::OnLeaving();
}

void GiftEffectPiggyBank::OnDisable() {
    RemoveAdditionalBox();
    GiftEffect::OnDisable();
}

void GiftEffectPiggyBank::RemoveAdditionalBox() {
    if (additionalGiftBox) additionalGiftBox->GetObject().Destroy();
    additionalGiftBox = nullptr;
}

}  // namespace Corvex::Zuzivaz
