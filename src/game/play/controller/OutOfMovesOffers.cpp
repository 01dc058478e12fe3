#include "game/play/controller/OutOfMovesOffers.h"

#include <algorithm>

#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/play/popups/PopupContinue.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/store/PopUpImmediateOffer.h"
#include "game/store/purchases/IAPHandler.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;

Engine::Routine OutOfMovesOffers::LoadOOMOffers() {
    OffersManager& manager = DataFramework::Get<TriggerManager>()->GetOffersManager();
    auto offers = manager.GetActiveImmidiateOffers();
    if (offers.empty()) co_return;
    std::ranges::stable_sort(offers, {}, [](const auto& each) { return each.first->variantId; });
    offerGroups.clear();
    TimeLogger::Log("GameController.StartLevel LoadOOMOffers Start");
    for (const auto& [offer, setting] : offers) {
        if (setting->IsSoldOut() || !CanPurchaseOOM(*offer)) continue;
        const auto isShown = std::make_shared<bool>(false);
        co_await manager.LoadImmediateOffer(
            offer, Placements::None, GoodType::PowerUpShuffle, [isShown] { *isShown = true; }, {},
            &OutOfMovesOffers::OnConsumed);
        co_await Engine::Until{[isShown] { return *isShown; }};
        const auto popup = PopupManager::GetInstance().GetOOMOffer<PopUpImmediateOffer>();
        if (popup && !popup->offerGroups.empty()) offerGroups.insert(*popup->offerGroups.begin());
    }
    TimeLogger::Log("GameController.StartLevel LoadOOMOffers End");
}

bool OutOfMovesOffers::CanPurchaseOOM(const CorvexOffer& offer) {
    UserSettings& player = GetPlayer().GetSettings();
    const auto bundles = offer.GetUserStockedBundles(player.GetSegmentation().GetTier(offer.tierType));
    if (!IAPHandler::IsInitialized() || bundles.empty()) return false;
    const GameConfigurationWrapper& configuration = GetConfiguration();
    return std::ranges::all_of(bundles, [&](const CorvexOffer::StockedBundle& stocked) {
        const Product* product = configuration.GetProductById(stocked.bundle.productId);
        if (!product || product->price.storeId.empty()) return true;   // not sold for money
        return DataFramework::Get<IAPHandler>()->GetProductMeta(product->id).has_value();
    });
}

void OutOfMovesOffers::OnConsumed(bool isBought) {
    const auto popup = PopupManager::GetInstance().GetPopup<PopupContinueNoShuffle>();
    if (isBought && popup) popup->CounsumePowerUp();
}

}  // namespace Corvex::Zuzivaz
