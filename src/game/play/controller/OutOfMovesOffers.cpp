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
    OffersManager& manager = DataFramework::Get<TriggerManager>()->GetOffersManager();
    auto offers = manager.GetActiveImmidiateOffers();
    if (offers.empty() || !IAPHandler::IsInitialized()) co_return;
    std::ranges::stable_sort(offers, {}, [](const auto& each) { return each.first->variantId; });
    TimeLogger::Log("GameController.StartLevel LoadOOMOffers Start");
    for (const auto& offer : offers) {
        if (offer.second->IsSoldOut() || !manager.HasPrices(*offer.first)) continue;
        const auto isShown = std::make_shared<bool>(false);
        co_await Commands::WaitTillFinished(manager.LoadImmediateOffer(
            offer, Placements::None, GoodType::PowerUpShuffle, [isShown] { *isShown = true; }, {},
            &OutOfMovesOffers::OnConsumed));
        co_await Engine::Until{[isShown] { return *isShown; }};
        const auto popup = PopupManager::GetInstance().GetOOMOffer<PopUpImmediateOffer>();
        if (popup && !popup->GetOfferGroups().empty()) offerGroups.push_back(popup->GetOfferGroups().front());
    }
    TimeLogger::Log("GameController.StartLevel LoadOOMOffers End");
}

void OutOfMovesOffers::Close() {
    offerGroups.clear();
    while (!PopupManager::IsNull() && PopupManager::GetInstance().GetOOMOffer<PopUpImmediateOffer>()) {
        PopupManager::GetInstance().CloseOOMOffers();
    }
}

void OutOfMovesOffers::OnConsumed(bool isBought) {
    const auto popup = PopupManager::GetInstance().GetPopup<PopupContinueNoShuffle>();
    if (isBought && popup) popup->CounsumePowerUp();
}

}  // namespace Corvex::Zuzivaz
