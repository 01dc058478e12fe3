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

// A popup that sells bundles, whatever they are paid with: money, gold, shells or nothing. It takes one purchase from the
// button to the goods, and closes when the time to buy is over.
class PopupPurchaseBase : public PopupBase {
public:
    // The input is off from the button until AfterAnimation, or until the purchase has failed.
    void BuyBundle(const Bundle& bundle, double goldFactor = 1, const std::vector<Bundle>& bonusBundles = {});
    bool IsBuying() const { return isBuying; }

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void UpdatePopup(const PopupData& newData) override;

    virtual AnalyticsDataDispatching::ItemReceivedReason GetPurchaseReason() const = 0;

    // For money: calls BuyFromStore with all that the store has to note.
    virtual void BuyProductID(const std::string& bundleId, const std::vector<std::string>& bonusBundleIds) = 0;
    void BuyFromStore(const std::string& bundleId, const IAPHandler::Order& order);

    // In a success of gold, shells or nothing the product is none, and the goods are granted here. Those paid with money
    // are there already.
    virtual void HandlePurchaseSuccess(const IStore::Product* product, const PurchaseResult& result);
    virtual void HandlePurchaseFail(const IStore::Product* product);
    virtual void ShowError(const MessageData& message, bool unlockBuyAgain);

    virtual bool IsOver() const;   // nothing can be bought here any more: the popup closes
    void AfterAnimation();         // the goods were shown: he may buy again

    bool isBuying = false;
    std::optional<Engine::UtcTime> endPurchaseTime;

private:
    void BuyVirtualProduct(const Product& product, const Bundle& bundle, double goldFactor);
    void GetGoldFor(const Bundle& bundle, double goldFactor, int price);   // in the shop, and then buys it
    void BuyForShells(const Product& product, const Bundle& bundle);
    void Grant(const PurchaseResult& result);

    void HandleStorePurchase(const IStore::Product* product, const PurchaseResult& result);

    Engine::Handle<StorePurchase> store;
    Price agreedPrice;        // of what is granted next; the configuration may have another one by then
    bool isPaid = false;      // in the store, which tells the details next
    bool isClosing = false;
};

}  // namespace Zuzivaz
}  // namespace Corvex
