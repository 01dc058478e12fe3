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

bool PaidGoods::Has(const std::string& transactionId) const {
    return std::ranges::find(granted.GetList(), transactionId) != granted.GetList().end();
}

void PaidGoods::Add(const Purchase& purchase) {
    auto purchases = bought.GetParsedValue();
    purchases.push_back(purchase);
    if (purchases.size() > mostRemembered) purchases.erase(purchases.begin());
    bought.SetParsedValue(purchases);
    MarkAsGranted(purchase.transactionId);
}

bool PaidGoods::MarkAsGranted(const std::string& transactionId) {
    if (Has(transactionId)) return false;
    auto transactions = granted.GetList();
    transactions.push_back(transactionId);
    if (transactions.size() > mostRemembered) transactions.erase(transactions.begin());
    granted.SetFromList(transactions);
    return true;
}

std::vector<std::string> PaidGoods::GetTransactions() const {
    std::vector<std::string> transactions;
    for (const Purchase& purchase : bought.GetParsedValue()) transactions.push_back(purchase.transactionId);
    return transactions;
}

void PaidGoods::SetSynced(const std::vector<std::string>& transactions, std::int64_t account) {
    auto purchases = bought.GetParsedValue();
    for (Purchase& purchase : purchases) {
        if (std::ranges::find(transactions, purchase.transactionId) != transactions.end()) purchase.account = account;
    }
    bought.SetParsedValue(purchases);
}

bool PaidGoods::GrantMissing(UserConsumables& consumables, UserSettings& settings, std::int64_t account) {
    GameConfigurationWrapper& configuration = consumables.GetProgress().GetConfiguration();
    const bool isListFull = granted.GetList().size() >= mostRemembered;   // what the account had long ago has left it
    bool isAnyMissing = false;
    for (const Purchase& purchase : bought.GetParsedValue()) {
        if (isListFull && purchase.account == account) continue;
        if (!MarkAsGranted(purchase.transactionId)) continue;
        isAnyMissing = true;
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
    return isAnyMissing;
}

}  // namespace Corvex
