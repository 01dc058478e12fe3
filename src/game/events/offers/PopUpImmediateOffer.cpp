#include "game/events/offers/PopUpImmediateOffer.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(PopUpImmediateOffer)

void PopUpImmediateOffer::UpdatePopup(const PopupData& newData) {
    PopupBaseOffer::UpdatePopup(newData);
    immediateData = Expect<ImmediateOfferData>(newData);
    offerGroupAnchor->GetObject().SetActive(!immediateData->hideOfferGroups);
    if (immediateData->onShowed) immediateData->onShowed();
}

void PopUpImmediateOffer::HandlePurchaseSuccess(const IStore::Product* product, const PurchaseResult& result) {
    PopupBaseOffer::HandlePurchaseSuccess(product, result);
    Commands::RunOn(ShowPurchase(result.bundle), *this);
}

CommandEnumerator PopUpImmediateOffer::ShowPurchase(Bundle bundle) {
    const Showing showing(*this);
    const GiftData gift = {.goods = bundle, .giftType = GiftType::IAP, .specialGoodType = immediateData->specialGoodType};
    if (FindGroup(bundle.id)) co_yield ShowGift(gift);
    if (immediateData->onConsumed) immediateData->onConsumed(true);
}

void PopUpImmediateOffer::OnPassBought() {
    if (immediateData->onConsumed) immediateData->onConsumed(true);
}

void PopUpImmediateOffer::HandlePurchaseFail(const IStore::Product* product) {
    PopupBaseOffer::HandlePurchaseFail(product);
    if (immediateData->onConsumed) immediateData->onConsumed(false);
}

}  // namespace Corvex::Zuzivaz
