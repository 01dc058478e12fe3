#include "game/events/offers/PopUpImmediateOffer.h"

#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GoodsFlight.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;

REGISTER_COMPONENT(PopUpImmediateOffer)

void PopUpImmediateOffer::UpdatePopup(const PopupData& newData) {
    PopupBaseOffer::UpdatePopup(newData);
    immediateData = Expect<ImmediateOfferData>(newData);
    offerGroupAnchor->GetObject().SetActive(!immediateData->hideOfferGroups);
}

// Prepares an offer for players who run out of moves. They see its bundle inside another popup, which tells them that they are out
// of moves. This popup itself stays invisible and only handles the purchase, so PopupManager mustn't open it as usual. Returns null
// if the offer can't be shown, for example because the bundle doesn't exist.
Engine::Handle<PopUpImmediateOffer> PopUpImmediateOffer::Prepare(const ImmediateOfferData& data) {
    Popup::PopupManager& popups = Popup::PopupManager::GetInstance();
    PopUpImmediateOffer& offer = popups.TakePopup<PopUpImmediateOffer>();
    const bool isReady = Engine::Guard([&] {   // returns false if there was an exception
        offer.PreparePopup(data, Popup::OpenFlags::None);
        offer.Show(DataFramework::Get<ScreenObserver>()->GetCurrentSceneName());   // also reports to analytics
    });
    popups.UpdateLayers();   // required after adding objects
    if (isReady) return offer;
    offer.End();
    return nullptr;
}

// Shows the goods, and then tells the out-of-moves popup that the player has bought them.
CommandEnumerator PopUpImmediateOffer::ShowPurchase(Bundle bundle) {
    const Showing showing(*this);   // enables the buttons at the end
    const GiftData gift = {.goods = bundle, .giftType = GiftType::IAP, .specialGoodType = immediateData->specialGoodType};
    const bool isStillOffered = static_cast<bool>(FindGroup(bundle.id));   // the popup's bundles may have changed meanwhile
    if (isStillOffered) co_yield ShowGift(gift);
    // Wait until the goods have flown to their counters.
    co_yield CommandLibrary::Commands::WaitWhile(&GoodsFlight::IsWatched, GoodsFlight::watchTimeout);
    if (immediateData->onPurchaseEnded) immediateData->onPurchaseEnded(/*isBought=*/true);
}

void PopUpImmediateOffer::OnPassBought() {
    if (immediateData->onPurchaseEnded) immediateData->onPurchaseEnded(/*isBought=*/true);
}

void PopUpImmediateOffer::HandlePurchaseFail() {
    PopupBaseOffer::HandlePurchaseFail();
    if (immediateData->onPurchaseEnded) immediateData->onPurchaseEnded(/*isBought=*/false);
}

}  // namespace Corvex::Zuzivaz
