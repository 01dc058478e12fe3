#include "game/play/controller/OutOfMovesOffers.h"

#include <algorithm>

#include "game/events/TriggerManager.h"
#include "game/events/offers/PopUpImmediateOffer.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/play/popups/PopupContinue.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/store/purchases/IAPHandler.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::Commands;
using Popup::PopupManager;

// Players who run out of moves ("OOM") need a shuffle to continue. If they have none, a popup shows them offers. This function
// loads the offers early, so that the player doesn't have to wait for them. Each call replaces the offers of earlier calls.
Engine::Routine OutOfMovesOffers::LoadOOMOffers() {
    Close();
    OffersManager& manager = DataFramework::Get<TriggerManager>()->GetOffersManager();
    auto activeOffers = manager.GetActiveImmediateOffers();
    const bool canBuy = IAPHandler::IsInitialized();   // false without a connection to the phone's store
    if (activeOffers.empty() || !canBuy) co_return;
    // The popup shows the offers in this order, too. The IDs are set in the configuration.
    std::ranges::stable_sort(activeOffers, {}, [](const auto& offer) { return offer.config->variantId; });
    TimeLogger::Log("GameController.StartLevel LoadOOMOffers Start");
    for (const auto& offer : activeOffers) {
        const auto& [configuration, progress] = offer;
        if (progress->IsSoldOut() || !manager.HasPrices(*configuration)) continue;
        const auto onLoaded = [this](Engine::Handle<PopUpImmediateOffer> popup) {
            if (popup) offers.push_back(popup);   // null if the offer couldn't be loaded
        };
        // If the player buys a shuffle, it is used at once. So it doesn't fly to the counter of the player's shuffles.
        constexpr GoodType goodToContinue = GoodType::PowerUpShuffle;
        co_await Commands::WaitTillFinished(manager.LoadImmediateOffer(offer, Placements::None, goodToContinue, onLoaded,
                                                                       /*onBoughtAction=*/{}, &OutOfMovesOffers::OnConsumed));
    }
    TimeLogger::Log("GameController.StartLevel LoadOOMOffers End");
}

// An offer can contain several bundles of goods. The popup for players who run out of moves only shows the first bundle of each
// offer. Returns the views of these bundles, which are called groups.
OutOfMovesOffers::OfferGroups OutOfMovesOffers::GetOfferGroups() const {
    OfferGroups groups;
    for (const auto& offer : offers) {
        if (offer && !offer->GetOfferGroups().empty()) groups.push_back(offer->GetOfferGroups().front());
    }
    return groups;
}

void OutOfMovesOffers::Close() {
    for (const auto& offer : std::exchange(offers, {})) {
        if (offer) offer->End();
    }
}

void OutOfMovesOffers::OnConsumed(bool isBought) {
    const auto popup = PopupManager::GetInstance().GetPopup<PopupContinueNoShuffle>();
    if (isBought && popup) popup->CounsumePowerUp();
}

}  // namespace Corvex::Zuzivaz
