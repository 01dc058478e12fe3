#include "game/store/purchases/StorePurchase.h"

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "game/backend/ErrorCodes.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/store/purchases/PopupSaleResult.h"

namespace Corvex {

using Popup::OpenFlags;
using Popup::PopupManager;

REGISTER_COMPONENT(StorePurchase)

void StorePurchase::OnCreate() {
    const auto handler = DataFramework::Get<IAPHandler>();
    handler->purchaseSucceeded.Add(this, &StorePurchase::HandlePurchaseSuccess);
    handler->purchaseFailed.Add(this, &StorePurchase::HandlePurchaseFail);
    handler->purchaseUnanswered.Add(this, &StorePurchase::AfterPurchase);
}

void StorePurchase::BuyIPAProduct(const std::string& bundleId, const IAPHandler::Order& order) {
    if (!awaitedBundle.empty()) return;
    if (!Engine::Platform::IsNetworkReachable()) {
        PopupManager::GetInstance().ShowServerUnreachablePU(ErrorCodes::internetIsUnreachable);
        return;
    }
    awaitedBundle = bundleId;
    giftType = order.isPiggy ? GiftType::Pig : GiftType::IAP;
    PopupManager::GetInstance().SetShowSpinner(true);
    DataFramework::Get<IAPHandler>()->BuyProductID(bundleId, order);
}

void StorePurchase::AfterPurchase() {
    if (!std::exchange(awaitedBundle, {}).empty()) PopupManager::GetInstance().SetShowSpinner(false);
}

void StorePurchase::HandlePurchaseSuccess(const Bundle& bundle) {
    if (bundle.id != awaitedBundle) return;   // bought elsewhere, or another day
    AfterPurchase();
    DataFramework::Get<UserDataBehaviour>()->SyncWithServer();
    Zuzivaz::GiftEffectData data;
    data.gift = {.goods = bundle, .giftType = giftType, .specialGoodType = {}};
    if (const auto popup = GetComponentInParent<Zuzivaz::PopupBase>()) {
        data.onClose = std::exchange(popup->onClose, nullptr);
        popup->ClosePU();
    }
    succeeded();
    PopupManager::GetInstance().ShowPU<Zuzivaz::GiftEffect>(OpenFlags::KeepLevelUI | OpenFlags::HideSpinner, data);
}

void StorePurchase::HandlePurchaseFail(const Bundle* bundle) {
    if (awaitedBundle.empty() || (bundle && bundle->id != awaitedBundle)) return;
    AfterPurchase();
    Zuzivaz::SaleResultData data;
    data.headerLocKey = "pu_saleResult_FailHeader";
    data.textLocKey = "pu_saleResult_Fail";
    PopupManager::GetInstance().ShowPU<Zuzivaz::PopupSaleResult>(OpenFlags::KeepLevelUI | OpenFlags::HideSpinner, data);
}

}  // namespace Corvex
