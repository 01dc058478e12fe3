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

// Prepares an offer for players who run out of moves in a level. They see its goods in another popup, which asks whether they want
// to continue the level. The offer's own popup is only needed to handle the purchase. The player never sees it, so it is activated
// here, and not opened by PopupManager like other popups. Returns null if the offer can't be shown.
Engine::Handle<PopUpImmediateOffer> PopUpImmediateOffer::Prepare(const ImmediateOfferData& data) {
    Popup::PopupManager& popups = Popup::PopupManager::GetInstance();
    PopUpImmediateOffer& offer = popups.TakePopup<PopUpImmediateOffer>();
    // Guard() returns false if there was an exception, for example because the offer sells a bundle that doesn't exist.
    const bool isReady = Engine::Guard([&] {
        offer.PreparePopup(data, Popup::OpenFlags::None);
        // Activates the popup's object, and reports to analytics on which screen the player gets the offer.
        offer.Show(DataFramework::Get<ScreenObserver>()->GetCurrentSceneName());
    });
    popups.UpdateLayers();   // required after adding objects
    if (isReady) return offer;
    offer.End();
    return nullptr;
}

// Called when a player who was out of moves has bought an offer. Shows them the goods, and then lets them continue their level.
CommandEnumerator PopUpImmediateOffer::ShowPurchase(Bundle bundle) {
    const Showing showing(*this);   // enables the buttons at the end
    // The player needs the good of the type `specialGoodType` to continue. It doesn't fly to a counter, because it is used at once.
    const GiftData gift = {.goods = bundle, .giftType = GiftType::IAP, .specialGoodType = immediateData->specialGoodType};
    co_yield ShowGift(gift);
    // After the gift, the goods fly to their counters. Let the player watch that before the level goes on.
    co_yield CommandLibrary::Commands::WaitWhile(&GoodsFlight::IsWatched, GoodsFlight::watchTimeout);
    if (immediateData->onPurchaseEnded) immediateData->onPurchaseEnded(/*isBought=*/true);   // continues the level
}

void PopUpImmediateOffer::OnPassBought() {
    if (immediateData->onPurchaseEnded) immediateData->onPurchaseEnded(/*isBought=*/true);
}

void PopUpImmediateOffer::HandlePurchaseFail() {
    PopupBaseOffer::HandlePurchaseFail();
    if (immediateData->onPurchaseEnded) immediateData->onPurchaseEnded(/*isBought=*/false);
}

}  // namespace Corvex::Zuzivaz
