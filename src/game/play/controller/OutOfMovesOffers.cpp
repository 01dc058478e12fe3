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

Engine::Routine OutOfMovesOffers::LoadOOMOffers() {
    Close();
    const int load = ++loads;
    OffersManager& manager = DataFramework::Get<TriggerManager>()->GetOffersManager();
    auto due = manager.GetActiveImmidiateOffers();
    if (due.empty() || !IAPHandler::IsInitialized()) co_return;
    std::ranges::stable_sort(due, {}, [](const auto& each) { return each.first->variantId; });
    TimeLogger::Log("GameController.StartLevel LoadOOMOffers Start");
    for (const auto& offer : due) {
        if (offer.second->IsSoldOut() || !manager.HasPrices(*offer.first)) continue;
        const auto isLoaded = std::make_shared<bool>(false);
        const auto take = [=, this](Engine::Handle<PopUpImmediateOffer> loaded) {
            *isLoaded = true;
            if (!loaded) return;
            load == loads ? offers.push_back(loaded) : loaded->End();
        };
        co_await Commands::WaitTillFinished(manager.LoadImmediateOffer(offer, Placements::None, GoodType::PowerUpShuffle, take, {},
                                                                       &OutOfMovesOffers::OnConsumed));
        co_await Engine::Until{[isLoaded] { return *isLoaded; }};
        if (load != loads) co_return;
    }
    TimeLogger::Log("GameController.StartLevel LoadOOMOffers End");
}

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
