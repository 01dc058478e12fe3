#include "game/store/purchases/StorePurchase.h"

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "game/backend/ErrorCodes.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/store/purchases/PopupSaleResult.h"
#include "game/store/purchases/PurchaseGuard.h"

namespace Corvex {

using Popup::OpenFlags;
using Popup::PopupManager;

REGISTER_COMPONENT(StorePurchase)

namespace {

// Tells the player that they don't get the goods now. If they may have paid, the text says that the goods can still arrive.
void ShowNoGoods(bool mayBePaid) {
    Zuzivaz::SaleResultData data;
    data.headerLocKey = mayBePaid ? "pu_saleResult_OpenHeader" : "pu_saleResult_FailHeader";
    data.textLocKey = mayBePaid ? "pu_saleResult_Open" : "pu_saleResult_Fail";
    PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupSaleResult>(OpenFlags::None, data);
}

// Opens a popup with the goods that the player has just bought. `onClose` is called when it has closed.
void ShowGoods(const Bundle& bundle, std::function<void()> onClose) {
    const bool isExtraLife = bundle[GoodType::ExtraHeart] > 0;
    if (isExtraLife) {   // a gift box can't show this
        auto result = Zuzivaz::SaleResultData::OfExtraLife();
        result.onClose = std::move(onClose);
        PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupSaleResult>(OpenFlags::ShowBGRays, result);
    } else {
        Zuzivaz::GiftEffectData data;
        data.gift = {.goods = bundle, .giftType = GiftType::IAP, .specialGoodType = {}};
        data.onClose = std::move(onClose);
        PopupManager::GetInstance().ShowPopup<Zuzivaz::GiftEffect>(OpenFlags::None, data);
    }
}

}  // namespace

void StorePurchase::OnCreate() {
    const auto handler = DataFramework::Get<IAPHandler>();
    handler->purchaseSucceeded.Add(this, &StorePurchase::HandlePurchaseSuccess);
    handler->purchaseFailed.Add(this, &StorePurchase::HandlePurchaseFail);
    handler->purchaseDelayed.Add(this, &StorePurchase::HandleTimeout);
}

// Starts the purchase, and blocks the screen until the store has answered, or until the timeout. `follow` is called when the player
// has got the goods, and shows them. If it is null, a popup shows the goods.
void StorePurchase::BuyProduct(const std::string& bundleId, const IAPHandler::Order& order, Follow follow) {
    if (IsWaiting()) return;
    if (!PurchaseGuard::IsTapIntended()) return;   // it was meant for a gift in front of the shop, for example
    if (!Engine::Platform::IsNetworkReachable()) {
        PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::internetIsUnreachable);
        return;
    }
    awaitedBundle = bundleId;
    followUp = std::move(follow);
    spinner = PopupManager::GetInstance().ShowSpinner();
    DataFramework::Get<IAPHandler>()->BuyProductID(bundleId, order);
}

// Called when the purchase has succeeded or failed, or if the store hasn't answered in time.
void StorePurchase::StopWaiting() {
    if (!IsWaiting()) return;
    awaitedBundle.clear();
    spinner = nullptr;   // hides the spinner, which has blocked the screen
    answered();          // an event: popups with offers then allow the next purchase
}

// Called when the player has paid for something, and already has the goods. If they have bought it on this screen, the screen stops
// waiting, and shows the goods.
void StorePurchase::HandlePurchaseSuccess(const Bundle& bundle) {
    const bool wasBoughtHere = bundle.id == awaitedBundle;   // false if a payment from an earlier session has arrived, for example
    if (!wasBoughtHere) return;
    const Follow showGoodsOfScreen = std::exchange(followUp, nullptr);   // null if the screen has no special way to show the goods
    StopWaiting();
    if (showGoodsOfScreen) {
        showGoodsOfScreen(bundle);   // can also close the popup in which the player has bought the goods
        succeeded();
    } else {
        const auto onClose = ClosePopupAndTakeOnClose();
        succeeded();
        ShowGoods(bundle, onClose);
    }
}

// Called when the player has bought something in a popup. Closes it, because another popup will show the goods. Each popup has a
// function `onClose`, with which the game continues. It must wait until the other popup has closed, too. So this returns it.
std::function<void()> StorePurchase::ClosePopupAndTakeOnClose() {
    const auto popup = GetComponentInParent<Zuzivaz::PopupBase>();
    if (!popup) return {};   // not all screens that sell something are popups
    auto onClose = std::exchange(popup->onClose, nullptr);
    popup->ClosePopup();
    return onClose;
}

void StorePurchase::HandlePurchaseFail(const Bundle* bundle) {
    if (!IsWaiting() || (bundle && bundle->id != awaitedBundle)) return;
    StopWaiting();
    ShowNoGoods(bundle && DataFramework::Get<IAPHandler>()->MayBePaid(bundle->productId));
}

void StorePurchase::HandleTimeout() {
    if (!IsWaiting()) return;
    StopWaiting();
    ShowNoGoods(/*mayBePaid=*/true);
}

}  // namespace Corvex
