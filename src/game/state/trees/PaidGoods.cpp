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

// Remembers a purchase that was granted. The contents are only kept for the latest purchases, but the IDs are kept for all.
void PaidGoods::Add(const Purchase& purchase) {
    constexpr std::size_t maxPurchases = 30;
    auto latestPurchases = GetLatest();
    latestPurchases.push_back(purchase);
    if (latestPurchases.size() > maxPurchases) latestPurchases.erase(latestPurchases.begin());
    latest.SetParsedValue(latestPurchases);
    auto transactionIds = granted.GetList();
    transactionIds.push_back(purchase.transactionId);
    granted.SetFromList(transactionIds);
}

// Saves that the player's purchases were granted at this place, which is a device with an account. Each purchase can only be
// granted at a few places, so that players can't pass it on to their friends. `otherPurchases` come from a saved state that was
// given up. It may know other places of the same purchases, which must count, too.
void PaidGoods::NotePlace(const std::string& place, const std::vector<Purchase>& otherPurchases) {
    auto purchases = GetLatest();
    for (Purchase& purchase : purchases) {
        const auto other = std::ranges::find(otherPurchases, purchase.transactionId, &Purchase::transactionId);
        if (other != otherPurchases.end()) purchase.places.insert(other->places.begin(), other->places.end());
        purchase.places.insert(place);
    }
    latest.SetParsedValue(purchases);
}

// Called when the player had two saved states, for example on two devices, and has chosen one of them. Grants purchases that are
// only in the other state (`otherPurchases`). Otherwise they would be lost, because the store delivers nothing twice.
void PaidGoods::GrantMissing(const std::vector<Purchase>& otherPurchases, std::int64_t account, UserConsumables& consumables,
                             UserSettings& settings) {
    const std::string place = GetPlace(account);
    for (const Purchase& purchase : otherPurchases) {
        // A place is a device with an account. Their number is limited, so that players can't pass their purchases on to their
        // friends.
        const bool hasTooManyPlaces = purchase.places.size() >= maxPlaces && !purchase.places.contains(place);
        if (!Has(purchase.transactionId) && !hasTooManyPlaces) Grant(purchase, consumables, settings);
    }
    NotePlace(place, otherPurchases);   // ignores purchases that weren't granted
}

// Grants a purchase that was made in another saved state of the player.
void PaidGoods::Grant(const Purchase& purchase, UserConsumables& consumables, UserSettings& settings) {
    GameConfigurationWrapper& configuration = consumables.GetProgress().GetConfiguration();
    Add(purchase);
    Bundle goods = purchase.goods;
    UserConsumables::Goods debits;
    const bool isPiggyBank = goods.productId == configuration.ui.piggyBank.productId;
    if (isPiggyBank) {   // empties the piggy bank, and gives the player at least what it contained
        const int savedGold = consumables.GetPiggyBankGold();
        debits[GoodType::PiggyGold] = savedGold;
        goods.Set(GoodType::Gold, std::max(goods[GoodType::Gold], savedGold));
    }
    const bool isFromOffer = purchase.offerId != -1;
    if (isFromOffer) {   // counts the purchase in the offer's saved state
        OfferSetting& offer = settings.GetOffers().GetState(purchase.offerId, purchase.offerVariantId);
        offer.PurchaseBundle(goods);
    }
    UserConsumables::AnalyticsItemReceivedData reason(ItemAction::BuyWithIAP, ItemReceivedReason::PurchaseOffline,
                                                      ItemReceivedReasonGroup::Purchase);
    reason.SetProductId(goods.productId).SetTransactionId(purchase.transactionId).SetIsOfflineRecovery(true);
    // `ignoreLimits` also grants goods of which the player already has the maximum.
    consumables.UpdateVirtualGoods(std::move(reason), &goods, debits, /*ignoreLimits=*/true);
    const Product* product = configuration.GetProductById(goods.productId);
    settings.UpdatePayerState(product ? product->price.tier : 0, goods.id, goods.productId);
}

}  // namespace Corvex
