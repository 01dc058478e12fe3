#include "game/state/trees/PaidGoods.h"

#include <algorithm>

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/backend/PlayerIdHelper.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "sdk/common/extensions/Bytes.h"

namespace Corvex {

template class JsonSetting<std::vector<PaidGoods::Purchase>>;

using AnalyticsDataDispatching::ItemAction;
using AnalyticsDataDispatching::ItemReceivedReason;
using AnalyticsDataDispatching::ItemReceivedReasonGroup;

namespace {

// Identifies this device and account. The result is a hash, because anybody who knows the device's real ID could
// impersonate the device at the backend.
std::string GetPlace(std::int64_t account) {
    const std::string phone = DataFramework::Get<PlayerIdHelper>()->GetPlayerId();
    return Vantor::CommonSdk::ToMd5(fmt::format("{} {}", phone, account)).substr(0, 8);
}

}  // namespace

bool PaidGoods::Has(const std::string& transactionId) const {
    return std::ranges::find(granted.GetList(), transactionId) != granted.GetList().end();
}

void PaidGoods::Add(const Purchase& purchase) {
    constexpr std::size_t maxPurchases = 30;
    auto purchases = GetLatest();
    purchases.push_back(purchase);
    if (purchases.size() > maxPurchases) purchases.erase(purchases.begin());
    latest.SetParsedValue(purchases);
    auto transactions = granted.GetList();
    transactions.push_back(purchase.transactionId);
    granted.SetFromList(transactions);
}

// Adds this device and account to the places of each purchase. Also adds the places that are only known in the other saved state.
void PaidGoods::NotePlace(const std::string& place, const std::vector<Purchase>& otherPurchases) {
    auto purchases = GetLatest();
    for (Purchase& purchase : purchases) {
        const auto same = std::ranges::find(otherPurchases, purchase.transactionId, &Purchase::transactionId);
        if (same != otherPurchases.end()) purchase.places.insert(same->places.begin(), same->places.end());
        purchase.places.insert(place);
    }
    latest.SetParsedValue(purchases);
}

void PaidGoods::GrantMissing(const std::vector<Purchase>& otherPurchases, std::int64_t account, UserConsumables& consumables,
                             UserSettings& settings) {
    GameConfigurationWrapper& configuration = consumables.GetProgress().GetConfiguration();
    const std::string place = GetPlace(account);
    for (const Purchase& purchase : otherPurchases) {
        const bool isAtLimit = purchase.places.size() >= maxPlaces && !purchase.places.contains(place);
        if (Has(purchase.transactionId) || isAtLimit) continue;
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
    NotePlace(place, otherPurchases);
}

}  // namespace Corvex
