#include "game/store/purchases/VirtualGoodsHandler.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/IShop.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Response = VirtualGoodsHandler::ConsumeVirtualGoodResponseType;

REGISTER_COMPONENT(VirtualGoodsHandler)

// Called when the player buys goods for gold. Takes the gold and gives them the goods, if they have enough gold. `reason` and
// `watermarksInLevel`, the number of fireflies that they have collected in the current level, are only for analytics.
Response VirtualGoodsHandler::BuyBundle(const GoldOffer& offer, ItemReceivedReason reason, int watermarksInLevel) {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    const bool isFree = offer.price <= 0;
    if (!isFree && !offer.guard.HasPlayerSeenPrice()) return Response::Accidental;
    if (!isFree && consumables.GetGold() < offer.price) return Response::InsufficentQuantity;

    AnalyticsItemReceivedData record(ItemAction::BuyWithGameCurrency, reason, ItemReceivedReasonGroup::Purchase);
    if (watermarksInLevel > 0) record.SetMEWatermarksInLevel(watermarksInLevel);
    Bundle bundle = offer.bundle;
    // Players can only have a certain number of some goods. But if they have paid for more, they get them (`ignoreLimits`).
    consumables.UpdateVirtualGoods(std::move(record), &bundle, /*debits=*/{{GoodType::Gold, offer.price}}, /*ignoreLimits=*/true);
    purchaseSucceeded(bundle);
    return Response::Successful;
}

// Called when the player buys goods for gold. If they don't have enough gold, opens the shop, which sells gold, and returns false.
// `reason` and `watermarksInLevel`, the number of fireflies that they have collected in the current level, are only for analytics.
bool VirtualGoodsHandler::BuyOrShowShop(const GoldOffer& offer, ItemReceivedReason reason, PopupShopReason shopReason,
                                        std::function<void()> afterShop, int watermarksInLevel) {
    const Response response = BuyBundle(offer, reason, watermarksInLevel);
    if (response != Response::InsufficentQuantity) return response == Response::Successful;
    if (const auto popup = Popup::PopupManager::GetInstance().GetCurrentPopup()) {
        // Popups have a counter for gold. It shakes before the shop opens, so that the player sees why.
        CommandLibrary::Commands::RunOn(popup->OpenShopWithWiggleAnimation(shopReason, std::move(afterShop), offer.price), *popup);
    } else {
        DataFramework::Get<Popup::IShop>()->ShowShopPopup(shopReason, std::move(afterShop));
    }
    return false;
}

}  // namespace Corvex
