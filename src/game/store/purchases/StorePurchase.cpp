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

void ShowNoGoods(bool mayBePaid) {
    Zuzivaz::SaleResultData data;
    data.headerLocKey = mayBePaid ? "pu_saleResult_OpenHeader" : "pu_saleResult_FailHeader";
    data.textLocKey = mayBePaid ? "pu_saleResult_Open" : "pu_saleResult_Fail";
    PopupManager::GetInstance().ShowPU<Zuzivaz::PopupSaleResult>(OpenFlags::None, data);
}

}  // namespace

void StorePurchase::OnCreate() {
    const auto handler = DataFramework::Get<IAPHandler>();
    handler->purchaseSucceeded.Add(this, &StorePurchase::HandlePurchaseSuccess);
    handler->purchaseFailed.Add(this, &StorePurchase::HandlePurchaseFail);
    handler->purchaseUnanswered.Add(this, &StorePurchase::HandleTimeout);
}

void StorePurchase::BuyIPAProduct(const std::string& bundleId, const IAPHandler::Order& order, Follow follow) {
    if (!awaitedBundle.empty()) return;
    if (!Engine::Platform::IsNetworkReachable()) {
        PopupManager::GetInstance().ShowServerUnreachablePU(ErrorCodes::internetIsUnreachable);
        return;
    }
    awaitedBundle = bundleId;
    followUp = std::move(follow);
    spinner = PopupManager::GetInstance().ShowSpinner();
    DataFramework::Get<IAPHandler>()->BuyProductID(bundleId, order);
}

void StorePurchase::AfterPurchase() {
    if (std::exchange(awaitedBundle, {}).empty()) return;
    spinner = nullptr;
    answered();
}

void StorePurchase::HandlePurchaseSuccess(const Bundle& bundle) {
    if (bundle.id != awaitedBundle) return;   // bought on another screen, or in an earlier session
    const Follow follow = std::exchange(followUp, nullptr);
    AfterPurchase();
    if (follow) {
        follow(bundle);
        return succeeded();
    }
    const auto next = ClosePopup();
    succeeded();
    if (bundle[GoodType::ExtraHeart] > 0) {
        auto result = Zuzivaz::SaleResultData::OfExtraLife();
        result.onClose = next;
        PopupManager::GetInstance().ShowPU<Zuzivaz::PopupSaleResult>(OpenFlags::ShowBGRays, result);
        return;
    }
    Zuzivaz::GiftEffectData data;
    data.gift = {.goods = bundle, .giftType = GiftType::IAP, .specialGoodType = {}};
    data.onClose = next;
    PopupManager::GetInstance().ShowPU<Zuzivaz::GiftEffect>(OpenFlags::None, data);
}

std::function<void()> StorePurchase::ClosePopup() {
    const auto popup = GetComponentInParent<Zuzivaz::PopupBase>();
    if (!popup) return {};
    auto onClose = std::exchange(popup->onClose, nullptr);
    popup->ClosePU();
    return onClose;
}

void StorePurchase::HandlePurchaseFail(const Bundle* bundle) {
    if (awaitedBundle.empty() || (bundle && bundle->id != awaitedBundle)) return;
    AfterPurchase();
    ShowNoGoods(bundle && DataFramework::Get<IAPHandler>()->MayBePaid(bundle->productId));
}

void StorePurchase::HandleTimeout() {
    if (!IsWaiting()) return;
    AfterPurchase();
    ShowNoGoods(true);
}

}  // namespace Corvex
