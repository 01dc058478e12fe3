#include "game/store/piggybank/GiftEffectPiggyBank.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/popups/framework/PopupHaste.h"
#include "game/popups/rewards/GoodsFlight.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(GiftEffectPiggyBank)

void GiftEffectPiggyBank::Describe(Engine::Fields& fields) {
    GiftEffect::Describe(fields);
    AUTHORED(fields, additionalGiftBoxPrefab, rotationDistanceUp, rotationDistanceDown);
}

void GiftEffectPiggyBank::UpdatePopup(const PopupData& newData) {
    GiftEffect::UpdatePopup(newData);
    RemoveAdditionalBox();
    giftBox->SetRotationDistanceOfReward(rotationDistanceUp);
    additionalGiftBox = Engine::SceneObject::Instantiate(additionalGiftBoxPrefab, giftBox->GetTransform().GetParent());
    additionalGiftBox->GetTransform().SetLocalScale(giftBox->GetTransform().GetLocalScale());
    additionalGiftBox->SetRotationDistanceOfReward(rotationDistanceDown);
    additionalGiftBox->SetGiftType(effectData->gift.giftType);
    additionalGiftBox->RemoveClickTarget();
    additionalGiftBox->DeactivateBox();   // it comes out of the same pig
}

CommandEnumerator GiftEffectPiggyBank::Present() {
    constexpr double untilCounted = 3.2;
    const auto data = std::dynamic_pointer_cast<GiftEffectDataPiggy>(effectData);
    const CommandLibrary::Token haste = OfferHaste(*this);
    co_yield DropGiftBox();
    OpenBox(*giftBox, data->gift, {});
    co_yield Commands::WaitForSeconds(untilCounted);
    additionalGiftBox->GetObject().SetActive(true);
    OpenBox(*additionalGiftBox, data->additionalGift, [self = Engine::Handle(this)] { self->MakePuClosable(); });
    co_yield WaitUntilClosable();
}

void GiftEffectPiggyBank::OpenBox(GiftBox& box, const GiftData& gift, std::function<void()> afterwards) {
    box.Open(gift.goods, {.particleReferenceCanvas = GetComponent<Engine::Canvas>(), .isPiggyGift = true}, std::move(afterwards));
}

void GiftEffectPiggyBank::ClosePU() {
    if (additionalGiftBox) additionalGiftBox->EndGlow();
    GiftEffect::ClosePU();
}

// Both amounts fly to the counter, and the first one takes along what is on hold.
void GiftEffectPiggyBank::OnLeaving() {
    const auto added = additionalGiftBox ? additionalGiftBox->FindCounter(GoodType::Gold) : nullptr;
    if (added) GoodsFlight::Begin({{added, nullptr}});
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
