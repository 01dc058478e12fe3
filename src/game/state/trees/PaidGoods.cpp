#include "game/state/trees/PaidGoods.h"

#include <algorithm>

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

template class JsonSetting<std::vector<PaidGoods::Purchase>>;

using AnalyticsDataDispatching::ItemAction;
using AnalyticsDataDispatching::ItemReceivedReason;
using AnalyticsDataDispatching::ItemReceivedReasonGroup;

namespace {

constexpr std::size_t mostRemembered = 30;

}  // namespace

void PaidGoods::Add(const Purchase& purchase) {
    auto purchases = unsynced.GetParsedValue();
    purchases.push_back(purchase);
    unsynced.SetParsedValue(purchases);
    MarkAsGranted(purchase.transactionId);
}

bool PaidGoods::MarkAsGranted(const std::string& transactionId) {
    auto transactions = granted.GetList();
    if (std::ranges::find(transactions, transactionId) != transactions.end()) return false;
    transactions.push_back(transactionId);
    if (transactions.size() > mostRemembered) transactions.erase(transactions.begin());
    granted.SetFromList(transactions);
    return true;
}

std::vector<std::string> PaidGoods::GetUnsynced() const {
    std::vector<std::string> transactions;
    for (const Purchase& purchase : unsynced.GetParsedValue()) transactions.push_back(purchase.transactionId);
    return transactions;
}

void PaidGoods::SetSynced(const std::vector<std::string>& transactions) {
    auto purchases = unsynced.GetParsedValue();
    std::erase_if(purchases, [&](const Purchase& purchase) {
        return std::ranges::find(transactions, purchase.transactionId) != transactions.end();
    });
    unsynced.SetParsedValue(purchases);
}

void PaidGoods::GrantMissing(UserConsumables& consumables, UserSettings& settings) {
    GameConfigurationWrapper& configuration = consumables.GetProgress().GetConfiguration();
    for (const Purchase& purchase : unsynced.GetParsedValue()) {
        if (!MarkAsGranted(purchase.transactionId)) continue;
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
        consumables.UpdateVirtualGoods(std::move(reason), &goods, debits);
        const Product* product = configuration.GetProductById(goods.productId);
        settings.UpdatePayerState(product ? product->price.tier : 0, goods.id, goods.productId);
    }
}

}  // namespace Corvex
