#include "game/store/purchases/VirtualGoodsHandler.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/IShop.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/store/purchases/GoldOffer.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Response = VirtualGoodsHandler::ConsumeVirtualGoodResponseType;

REGISTER_COMPONENT(VirtualGoodsHandler)

// Takes the price from the player's gold, and grants the bundle. watermarksInLevel is only for analytics: how many fireflies the
// player has collected in the current level. The player gets everything that they have paid for: `ignoreLimits` also adds
// boosters of which they already have the maximum number.
Response VirtualGoodsHandler::BuyBundle(const GoldOffer& offer, ItemReceivedReason reason, int watermarksInLevel) {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    if (offer.price > 0 && consumables.GetGold() < offer.price) return Response::InsufficentQuantity;

    AnalyticsItemReceivedData record(ItemAction::BuyWithGameCurrency, reason, ItemReceivedReasonGroup::Purchase);
    if (watermarksInLevel > 0) record.SetMEWatermarksInLevel(watermarksInLevel);
    Bundle bundle = offer.bundle;
    consumables.UpdateVirtualGoods(std::move(record), &bundle, {{GoodType::Gold, offer.price}}, /*ignoreLimits=*/true);
    purchaseSucceeded(bundle);
    return Response::Successful;
}

// Sells a bundle for gold. If the player doesn't have enough gold, opens the shop instead. In a popup, the gold counter shakes
// first. `watermarksInLevel` is only for analytics: how many fireflies the player has collected in the current level.
bool VirtualGoodsHandler::BuyOrShowShop(const GoldOffer& offer, ItemReceivedReason reason, PopupShopReason shopReason,
                                        std::function<void()> afterShop, int watermarksInLevel) {
    const bool wasBought = BuyBundle(offer, reason, watermarksInLevel) == Response::Successful;
    if (wasBought) return true;
    // The player doesn't have enough gold.
    if (const auto popup = Popup::PopupManager::GetInstance().GetCurrentPopup()) {
        CommandLibrary::Commands::RunOn(popup->OpenShopWithWiggleAnimation(shopReason, std::move(afterShop), offer.price), *popup);
    } else {
        DataFramework::Get<Popup::IShop>()->ShowShopPopup(shopReason, std::move(afterShop));
    }
    return false;
}

}  // namespace Corvex
