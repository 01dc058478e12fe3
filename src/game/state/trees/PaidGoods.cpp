#include "game/state/trees/PaidGoods.h"

#include <algorithm>

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

template class JsonSetting<std::vector<PaidGoods::Purchase>>;

using AnalyticsDataDispatching::ItemAction;
using AnalyticsDataDispatching::ItemReceivedReason;
using AnalyticsDataDispatching::ItemReceivedReasonGroup;

bool PaidGoods::Has(const std::string& transactionId) const {
    return std::ranges::find(granted.GetList(), transactionId) != granted.GetList().end();
}

void PaidGoods::Add(const Purchase& purchase) {
    constexpr std::size_t mostRemembered = 30;
    auto purchases = GetLatest();
    purchases.push_back(purchase);
    if (purchases.size() > mostRemembered) purchases.erase(purchases.begin());
    latest.SetParsedValue(purchases);
    auto transactions = granted.GetList();
    transactions.push_back(purchase.transactionId);
    granted.SetFromList(transactions);
}

void PaidGoods::GrantMissing(const std::vector<Purchase>& ofOtherGame, UserConsumables& consumables, UserSettings& settings) {
    GameConfigurationWrapper& configuration = consumables.GetProgress().GetConfiguration();
    for (const Purchase& purchase : ofOtherGame) {
        if (Has(purchase.transactionId)) continue;
        Add(purchase);
        Bundle goods = purchase.goods;
        UserConsumables::Goods debits;
        if (goods.productId == configuration.ui.piggyBank.productId) {
            const int saved = debits[GoodType::PiggyGold] = consumables.GetPiggyBankGold();
            goods.Set(GoodType::Gold, std::max(goods[GoodType::Gold], saved));
        }
        if (purchase.offerId != -1) {
            settings.GetOffers().TryRecoverFromNumeric(purchase.offerId, purchase.offerVariantId).PurchaseBundle(goods);
        }
        UserConsumables::AnalyticsItemReceivedData reason(ItemAction::BuyWithIAP, ItemReceivedReason::PurchaseOffline,
                                                          ItemReceivedReasonGroup::Purchase);
        reason.SetProductId(goods.productId).SetTransactionId(purchase.transactionId).SetIsOfflineRecovery(true);
        consumables.UpdateVirtualGoods(std::move(reason), &goods, debits, true);
        const Product* product = configuration.GetProductById(goods.productId);
        settings.UpdatePayerState(product ? product->price.tier : 0, goods.id, goods.productId);
    }
}

}  // namespace Corvex
