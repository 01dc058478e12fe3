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

bool ContainsLife(const PaidGoods::Purchase& purchase) { return purchase.goods[GoodType::ExtraHeart] > 0; }

}  // namespace

bool PaidGoods::Has(const std::string& transactionId) const {
    return std::ranges::find(granted.GetList(), transactionId) != granted.GetList().end();
}

// Remembers a purchase whose goods the player has got. If they later continue with another saved game, GrantMissing() uses this
// list to give them the goods there, too.
void PaidGoods::Add(const Purchase& purchase) {
    constexpr std::size_t maxPurchases = 30;   // of older purchases, only the IDs are kept, so that they aren't granted twice
    auto latestPurchases = GetLatest();
    latestPurchases.push_back(purchase);
    if (latestPurchases.size() > maxPurchases) {
        // Players can buy one additional life. It stays in the list, so that GrantMissing() finds it on each new phone.
        latestPurchases.erase(std::ranges::find_if_not(latestPurchases, ContainsLife));
    }
    latest.SetParsedValue(latestPurchases);
    auto transactionIds = granted.GetList();
    transactionIds.push_back(purchase.transactionId);
    granted.SetFromList(transactionIds);
}

// Players can have the same purchase on several phones. But each purchase is only granted on a few phones, so that players can't
// pass it on to all their friends. So the game saves where it was granted. A `place` is a phone with an account.
//
// Adds this place to all purchases of the player. `otherPurchases` come from a saved game that they have given up. It can contain
// the same purchases with other places. These count, too, so adds them as well.
void PaidGoods::NotePlace(const std::string& place, const std::vector<Purchase>& otherPurchases) {
    auto purchases = GetLatest();
    for (Purchase& purchase : purchases) {
        const auto samePurchase = std::ranges::find(otherPurchases, purchase.transactionId, &Purchase::transactionId);
        if (samePurchase != otherPurchases.end()) {
            purchase.places.insert(samePurchase->places.begin(), samePurchase->places.end());
        }
        purchase.places.insert(place);
    }
    latest.SetParsedValue(purchases);
}

// Called when the player had two saved games, for example on two phones, and has chosen one of them. They may have bought something
// for money in the other one. The store delivers nothing twice, so grants these purchases here. Otherwise they would be lost.
void PaidGoods::GrantMissing(const std::vector<Purchase>& otherPurchases, std::int64_t account, UserConsumables& consumables,
                             UserSettings& settings) {
    // A "place" is a phone with an account. Each purchase can only be granted in a few places, so that players can't pass it on to
    // all their friends. `purchase.places` contains those where it was granted.
    const std::string place = GetPlace(account);   // this phone with the player's account
    for (const Purchase& purchase : otherPurchases) {
        if (Has(purchase.transactionId)) continue;
        const bool hasTooManyPlaces = purchase.places.size() >= maxPlaces && !purchase.places.contains(place);
        if (!hasTooManyPlaces) Grant(purchase, consumables, settings);
    }
    NotePlace(place, otherPurchases);   // adds this place to all purchases of the player
    // Lives aren't synced. But players who have paid for an additional life keep it on each phone.
    if (std::ranges::any_of(GetLatest(), ContainsLife)) consumables.SetHasFirstAdditionalHeart(true);
}

// The player has bought something for money in another saved game, for example on another phone. Gives them the same goods here.
void PaidGoods::Grant(const Purchase& purchase, UserConsumables& consumables, UserSettings& settings) {
    GameConfigurationWrapper& configuration = consumables.GetProgress().GetConfiguration();
    Add(purchase);   // remembers the purchase, so that it isn't granted again
    Bundle goods = purchase.goods;
    UserConsumables::Goods debits;
    const bool isPiggyBank = goods.productId == configuration.ui.piggyBank.productId;
    if (isPiggyBank) {
        // The player gets the gold that the piggy bank contained when they bought it, or what it contains here if that is more.
        // After that, it is empty.
        const int goldInBank = consumables.GetPiggyBankGold();
        debits[GoodType::PiggyGold] = goldInBank;
        goods.Set(GoodType::Gold, std::max(goods[GoodType::Gold], goldInBank));
    }
    const bool isFromOffer = purchase.offerId != -1;
    if (isFromOffer) {
        // Each offer can only be bought a few times, so it has to count this purchase.
        OfferSetting& offer = settings.GetOffers().GetState(purchase.offerId, purchase.offerVariantId);
        offer.PurchaseBundle(goods);
    }
    UserConsumables::AnalyticsItemReceivedData reason(ItemAction::BuyWithIAP, ItemReceivedReason::PurchaseOffline,
                                                      ItemReceivedReasonGroup::Purchase);
    reason.SetProductId(goods.productId).SetTransactionId(purchase.transactionId).SetIsOfflineRecovery(true);
    // The player has paid for these goods, so they get all of them, even if they already have the maximum.
    consumables.UpdateVirtualGoods(std::move(reason), &goods, debits, /*ignoreLimits=*/true);
    // The price determines which offers the player sees in the future.
    const Product* product = configuration.GetProductById(goods.productId);
    settings.UpdatePayerState(product ? product->price.tier : 0, goods.id, goods.productId);
}

}  // namespace Corvex
