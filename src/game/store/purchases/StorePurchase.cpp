#include "game/store/purchases/StorePurchase.h"

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "game/backend/ErrorCodes.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/store/purchases/PopupSaleResult.h"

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

}  // namespace

void StorePurchase::OnCreate() {
    const auto handler = DataFramework::Get<IAPHandler>();
    handler->purchaseSucceeded.Add(this, &StorePurchase::HandlePurchaseSuccess);
    handler->purchaseFailed.Add(this, &StorePurchase::HandlePurchaseFail);
    handler->purchaseDelayed.Add(this, &StorePurchase::HandleTimeout);
}

// Starts the purchase, and blocks the screen until the store has answered, or until the timeout.
void StorePurchase::BuyProduct(const std::string& bundleId, const IAPHandler::Order& order, Follow follow) {
    if (IsWaiting()) return;
    if (!Engine::Platform::IsNetworkReachable()) {
        PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::internetIsUnreachable);
        return;
    }
    awaitedBundle = bundleId;
    followUp = std::move(follow);
    spinner = PopupManager::GetInstance().ShowSpinner();
    DataFramework::Get<IAPHandler>()->BuyProductID(bundleId, order);
}

void StorePurchase::StopWaiting() {
    if (!IsWaiting()) return;
    awaitedBundle.clear();
    spinner = nullptr;
    answered();
}

// The player already owns the goods. By default, closes the popup in which they have bought them, and shows the goods. Some screens
// want to do that in their own way (`follow`).
void StorePurchase::HandlePurchaseSuccess(const Bundle& bundle) {
    if (bundle.id != awaitedBundle) return;   // bought on another screen, or in an earlier session
    const Follow follow = std::exchange(followUp, nullptr);
    StopWaiting();
    if (follow) {
        follow(bundle);
        return succeeded();
    }
    const auto onPopupClosed = ClosePopupAndTakeOnClose();
    succeeded();
    if (bundle[GoodType::ExtraHeart] > 0) {   // can't be shown in a gift box
        auto result = Zuzivaz::SaleResultData::OfExtraLife();
        result.onClose = onPopupClosed;
        PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupSaleResult>(OpenFlags::ShowBGRays, result);
        return;
    }
    Zuzivaz::GiftEffectData data;
    data.gift = {.goods = bundle, .giftType = GiftType::IAP, .specialGoodType = {}};
    data.onClose = onPopupClosed;
    PopupManager::GetInstance().ShowPopup<Zuzivaz::GiftEffect>(OpenFlags::None, data);
}

// Closes the popup in which the player has bought something. Another popup then shows the goods. So this function returns the first
// popup's onClose instead of letting it run now, and the caller hands it on to the second popup.
std::function<void()> StorePurchase::ClosePopupAndTakeOnClose() {
    const auto popup = GetComponentInParent<Zuzivaz::PopupBase>();
    if (!popup) return {};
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
