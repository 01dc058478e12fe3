#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/core/Clock.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/records/Product.h"
#include "game/events/offers/OfferData.h"
#include "game/popups/framework/PopupBase.h"
#include "game/store/purchases/IAPHandler.h"

namespace Corvex {

class StorePurchase;

namespace Zuzivaz {

struct MessageData;

// Base class for popups that sell bundles for money, gold or shells, or give them away for free. It handles
// one purchase at a time, and closes when the time to buy is over.
class PopupPurchaseBase : public PopupBase {
public:
    // Starts a purchase. The buttons are disabled until AllowNextPurchase() is called, or until the purchase has failed.
    void BuyBundle(const Bundle& bundle, const std::vector<Bundle>& bonusBundles = {});
    bool IsBuying() const { return isBuying; }

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void UpdatePopup(const PopupData& newData) override;

    virtual AnalyticsDataDispatching::ItemReceivedReason GetPurchaseReason() const = 0;

    // Buys a bundle for money. Implementations call BuyFromStore(), and add everything that has to be saved with the order.
    virtual void BuyForMoney(const std::string& bundleId, const std::vector<std::string>& bonusBundleIds) = 0;
    void BuyFromStore(const std::string& bundleId, const IAPHandler::Order& order);

    // If the player paid with money, the goods have already been granted. Otherwise `storeProduct` is null, and this function takes
    // the price from the player, and grants the goods.
    virtual void HandlePurchaseSuccess(const IStore::Product* storeProduct, const PurchaseResult& result);
    virtual void HandlePurchaseFail();
    virtual void ShowError(const MessageData& message, bool enableButtons);

    virtual bool IsOver() const;   // if true, the player can't buy anything here any more, and the popup closes
    void AllowNextPurchase();      // call this when the goods have been shown; enables the buttons

    bool isBuying = false;
    std::optional<Engine::UtcTime> endPurchaseTime;

private:
    void BuyVirtualProduct(const Product& product, const Bundle& bundle);
    // Opens the shop. Buys the bundle afterwards if the player has enough gold.
    void ShowShopThenBuy(const Bundle& bundle, int price);
    void BuyForShells(const Product& product, const Bundle& bundle);
    void OnBoughtForShells(PurchaseResult result, const std::string& bundleId, const Price& price);
    void GrantGoods(const PurchaseResult& result);
    AnalyticsDataDispatching::AnalyticsItemReceivedData DescribePurchase(const PurchaseResult& result) const;

    void HandleStorePurchase(const IStore::Product* storeProduct, const PurchaseResult& result);

    Engine::Handle<StorePurchase> store;
    Price agreedPrice;   // what GrantGoods() subtracts; the configuration may have changed since the player saw the price
    // True from the moment when the store has delivered a bundle that the player has bought in this popup, until
    // HandleStorePurchase() is called.
    bool wasJustBoughtHere = false;
};

}  // namespace Zuzivaz
}  // namespace Corvex
