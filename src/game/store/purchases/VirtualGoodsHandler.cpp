#include "game/store/purchases/VirtualGoodsHandler.h"

#include "engine/scene/ComponentTypes.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/records/Bundle.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/IShop.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/store/purchases/GoldOffer.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Response = VirtualGoodsHandler::ConsumeVirtualGoodResponseType;

REGISTER_COMPONENT(VirtualGoodsHandler)

std::optional<int> VirtualGoodsHandler::GetPrice(const Bundle& bundle, const Terms& terms) {
    if (terms.goldPrice) return *terms.goldPrice;
    const Product* product = GetConfiguration().GetProductById(bundle.productId);
    ASSERT_PRESENT(product);
    if (!product) return {};
    return terms.activeSale && product->price.discountedGold > 0 ? product->price.discountedGold : product->price.gold;
}

Response VirtualGoodsHandler::BuyBundle(Bundle bundle, ItemReceivedReason reason, const Terms& terms) {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    const auto price = GetPrice(bundle, terms);
    if (!price || (*price > 0 && consumables.GetGold() < *price)) return Response::InsufficentQuantity;

    AnalyticsItemReceivedData record(ItemAction::BuyWithGameCurrency, reason, ItemReceivedReasonGroup::Purchase);
    record.SetMEWatermarksInLevel(terms.watermarksInLevel);
    consumables.UpdateVirtualGoods(std::move(record), &bundle, {{GoodType::Gold, *price}}, terms.forcePowerUp);
    purchaseSucceeded(bundle);
    return Response::Successful;
}

bool VirtualGoodsHandler::BuyOrShowShop(const GoldOffer& offer, ItemReceivedReason reason, PopupShopReason shopReason,
                                        int watermarksInLevel, std::function<void()> afterShop) {
    Terms terms = {.goldPrice = offer.price};
    if (watermarksInLevel > 0) terms.watermarksInLevel = watermarksInLevel;
    if (BuyBundle(offer.bundle, reason, terms) == Response::Successful) return true;
    if (const auto popup = Popup::PopupManager::GetInstance().GetCurrentPopup()) {
        CommandLibrary::Commands::RunOn(popup->OpenShopWithWiggleAnimation(shopReason, std::move(afterShop), offer.price), *popup);
    } else {
        DataFramework::Get<Popup::IShop>()->ShowShopPopup(shopReason, std::move(afterShop));
    }
    return false;
}

}  // namespace Corvex
