#include "game/events/offers/PopupPurchaseBase.h"

#include "game/backend/AWSCognitoLambda.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/store/page/PopupShop.h"
#include "game/store/purchases/StorePurchase.h"

namespace Corvex::Zuzivaz {

using namespace AnalyticsDataDispatching;
using Assertions::Assert;
using Popup::OpenFlags;
using Popup::PopupManager;

void PopupPurchaseBase::OnCreate() {
    PopupBase::OnCreate();
    store = &GetObject().AddComponent<StorePurchase>();
    store->answered.Add(this, &PopupPurchaseBase::AllowNextPurchase);   // whether the player has paid or not
    DataFramework::Get<IAPHandler>()->purchaseSucceededWithDetails.Add(this, &PopupPurchaseBase::HandleStorePurchase);
}

void PopupPurchaseBase::UpdatePopup(const PopupData& newData) {
    PopupBase::UpdatePopup(newData);
    Expect<PurchaseBasePopupData>(newData);   // logs a warning if the data has the wrong type
    wasJustBoughtHere = false;
    AllowNextPurchase();
}

// Closes the popup when the time to buy is over, but doesn't interrupt a purchase.
void PopupPurchaseBase::OnUpdate() {
    if (IsOver() && !isBuying) ClosePopup();
}

bool PopupPurchaseBase::IsOver() const { return endPurchaseTime && Engine::Clock::GetUtc() > *endPurchaseTime; }

// Starts to buy a bundle for money, gold or shells. Only one purchase can run at a time. `bonusBundles` are gifts for players who
// pay with money.
void PopupPurchaseBase::BuyBundle(const Bundle& bundle, const std::vector<Bundle>& bonusBundles) {
    if (isBuying) return;
    if (IsOver()) {
        MessageData message;
        message.uniqueMessage = Translate("pu_offer_expired");
        return ShowError(message, /*enableButtons=*/true);   // when the player has read it, OnUpdate() closes the popup
    }
    isBuying = true;
    SetButtonsInteractable(false);
    const Product* product = GetConfiguration().GetProductById(bundle.productId);
    Assert::IsNotNull(product, "The bundle " + bundle.id + " has no product");
    if (!product) return HandlePurchaseFail();
    if (product->price.storeId.empty()) return BuyVirtualProduct(*product, bundle);
    std::vector<std::string> bonusBundleIds;
    for (const Bundle& bonus : bonusBundles) bonusBundleIds.push_back(bonus.id);
    BuyForMoney(bundle.id, bonusBundleIds);
}

void PopupPurchaseBase::BuyFromStore(const std::string& bundleId, const IAPHandler::Order& order) {
    // The callback runs when the player has paid, just before HandleStorePurchase().
    store->BuyProduct(bundleId, order, [this](const Bundle&) { wasJustBoughtHere = true; });
    if (!store->IsWaiting()) AllowNextPurchase();   // the purchase couldn't start, for example without a network
}

// Called when the player has bought something for money, in this popup or anywhere else. They already have the goods. If they
// bought them here, this popup shows them.
void PopupPurchaseBase::HandleStorePurchase(const IStore::Product* storeProduct, const PurchaseResult& result) {
    const bool wasBoughtHere = wasJustBoughtHere;
    wasJustBoughtHere = false;   // the next purchase can be somewhere else
    if (!wasBoughtHere || !IsActiveAndEnabled()) return;
    // AllowNextPurchase() enabled the buttons when the store answered. Disable them again until the popup has shown the goods.
    isBuying = true;
    SetButtonsInteractable(false);
    // The store may no longer list a product that the player has paid for. HandlePurchaseSuccess() still needs one here, because
    // null would mean that the player hasn't paid yet.
    static const IStore::Product unlisted;
    HandlePurchaseSuccess(storeProduct ? storeProduct : &unlisted, result);
}

// Buys a bundle that costs gold or shells, or nothing. HandlePurchaseSuccess() takes the price from the player.
void PopupPurchaseBase::BuyVirtualProduct(const Product& product, const Bundle& bundle) {
    const bool hasEnoughGold = GetPlayer().GetConsumables().GetGold() >= product.price.gold;
    if (product.price.gold > 0 && !hasEnoughGold) {
        return ShowShopThenBuy(bundle, product.price.gold);
    }
    if (product.price.gold < 1 && product.price.shells > 0) return BuyForShells(product, bundle);
    agreedPrice = product.price;
    HandlePurchaseSuccess(/*storeProduct=*/nullptr, {.bundle = bundle});
}

// Runs if the player doesn't have enough gold for the bundle. If they buy enough in the shop, they get the bundle without another
// tap.
void PopupPurchaseBase::ShowShopThenBuy(const Bundle& bundle, int price) {
    ShopPopupData data;
    data.onClose = [self = Engine::Handle(this), bundle, price] {
        if (!self || !self->isBuying) return;
        self->AllowNextPurchase();
        const Product* product = GetConfiguration().GetProductById(bundle.productId);
        const bool isSame = product && product->price.gold == price;   // don't buy at a price that the player hasn't seen
        if (isSame && GetPlayer().GetConsumables().GetGold() >= price) self->BuyBundle(bundle);
    };
    PopupManager::GetInstance().ShowPopup<PopupShop>(OpenFlags::None, data);
}

// Called when the player buys something for shells, the currency of the Lantern Festival. The server stores how many shells they
// have, so only the server can make the purchase. Until it answers, the player sees a spinner.
void PopupPurchaseBase::BuyForShells(const Product& product, const Bundle& bundle) {
    if (GetPlayer().GetConsumables().GetShell() < product.price.shells) return HandlePurchaseFail();
    const CommandLibrary::UntilAnswered spinner(PopupManager::GetInstance().ShowSpinner());
    const auto onResult = [self = Engine::Handle(this), id = bundle.id, price = product.price](const PurchaseResult& result) {
        if (self) self->OnBoughtForShells(result, id, price);
    };
    const auto onFailure = [self = Engine::Handle(this)](const auto&...) {
        if (self) self->HandlePurchaseFail();
    };
    DataFramework::Get<AWSCognitoLambda>()->BuyWithVCAsync(
        product.id, Engine::Json::object(), {.onResult = spinner.Then(onResult), .onFailure = spinner.Then(onFailure)});
}

// Shells are the currency of the Lantern Festival. Called when the server has answered to a purchase for shells. Gives the goods to
// the player, or tells them that the purchase has failed.
void PopupPurchaseBase::OnBoughtForShells(PurchaseResult result, const std::string& bundleId, const Price& price) {
    const bool hasFailed = !result.error.empty();
    if (hasFailed) return HandlePurchaseFail();
    agreedPrice = price;           // GrantGoods() subtracts it from the player's shells
    result.bundle.id = bundleId;   // the server's answer may not contain it
    HandlePurchaseSuccess(/*storeProduct=*/nullptr, result);
}

void PopupPurchaseBase::HandlePurchaseSuccess(const IStore::Product* storeProduct, const PurchaseResult& result) {
    const bool isPaidWithMoney = storeProduct != nullptr;
    if (isPaidWithMoney) return;   // IAPHandler has already granted the goods
    GrantGoods(result);
    GetPlayer().SyncWithServer();
}

// Gives the player a bundle that costs gold or shells, or nothing, and takes the price. Shells are the currency of the Lantern
// Festival.
void PopupPurchaseBase::GrantGoods(const PurchaseResult& result) {
    const int gold = agreedPrice.gold, shells = agreedPrice.shells;   // the price that the player has seen
    Assert::IsTrue(gold < 1 || shells < 1, "Price can't be both gold and shells");
    UserConsumables::Goods price;
    if (gold > 0) {
        price[GoodType::Gold] = gold;
    } else if (shells > 0) {
        price[GoodType::Shell] = shells;
    }
    Bundle granted = result.bundle;
    UserConsumables& owned = GetPlayer().GetConsumables();
    // With ignoreLimits, players get all boosters that they pay for, even if they already have the maximum number.
    owned.UpdateVirtualGoods(DescribePurchase(result), &granted, /*debits=*/price, /*ignoreLimits=*/true);
    // The server keeps its own count of some goods, such as shells. Take over its new amounts.
    owned.SyncProtectedGoods(result.protectedGoods);
    GetPlayer().SaveNow();
}

// Describes a purchase without money for analytics. Only gold counts as the game's currency there. Bundles that cost shells, the
// currency of the Lantern Festival, are reported as a bonus, like free ones.
AnalyticsItemReceivedData PopupPurchaseBase::DescribePurchase(const PurchaseResult& result) const {
    const ItemAction action = agreedPrice.gold > 0 ? ItemAction::BuyWithGameCurrency : ItemAction::Bonus;
    AnalyticsItemReceivedData record(action, GetPurchaseReason(), ItemReceivedReasonGroup::Purchase);
    record.SetProductId(result.bundle.productId);
    if (result.giftBox) {   // with some bundles, the members of the player's club also get a gift
        std::vector<std::string> recipients;
        for (const auto& [claimer, hasClaimed] : result.giftBox->allowedClaimers) recipients.push_back(claimer);
        record.SetGiftBoxId(result.giftBox->id).SetGiftBoxRecipients(fmt::format("{}", fmt::join(recipients, ", ")));
    }
    return record;
}

void PopupPurchaseBase::HandlePurchaseFail() {
    isBuying = false;
    MessageData message;
    message.uniqueHeader = Translate("shop_purchase_fail_header");
    message.uniqueMessage = Translate("shop_purchase_fail_message");
    ShowError(message, /*enableButtons=*/true);
}

// Shows why the player can't buy something now. With enableButtons, they can use the buttons of this popup again afterwards.
void PopupPurchaseBase::ShowError(const MessageData& message, bool enableButtons) {
    PopupManager::GetInstance().ShowPopup<PopupMessage>(OpenFlags::None, message);
    if (enableButtons) SetButtonsInteractable(true);
}

void PopupPurchaseBase::AllowNextPurchase() {
    isBuying = false;
    SetButtonsInteractable(true);
}

}  // namespace Corvex::Zuzivaz
