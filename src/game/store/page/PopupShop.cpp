#include "game/store/page/PopupShop.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/IShop.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/store/purchases/IAPHandler.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;
using Purchasable::NoAdsView;

REGISTER_COMPONENT(PopupShop)
REGISTER_COMPONENT(PopupNoAds)

// The shop.

void PopupShop::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, store, adHelpButton);
}

void PopupShop::OnCreate() {
    PopupBase::OnCreate();
    adHelpButton->clicked.Add(this, &PopupShop::OnAdHelpPressed);
}

ErrorType PopupShop::CheckOpenConditions(const PopupData& data) {
    return IAPHandler::IsInitialized() ? ErrorType::None : ErrorType::UnkownProductMeta;
}

void PopupShop::UpdatePopup(const PopupData& newData) {
    if (!newData) return;
    const auto data = Expect<ShopPopupData>(newData);
    if (!data) return;
    onClose = data->onClose;
    hidesPreviousPus = data->hidePreviousPus;
}

void PopupShop::OnEnable() {
    PopupBase::OnEnable();
    store->UpdateItems(Purchasable::ShopViewStat::Expanded);
    store->SetScrollValue(0);
    PopupManager::GetInstance().UpdateLayers();
}

void PopupShop::OnAdHelpPressed() {
    MessageData data;
    data.messageType = PopupMessageType::Notice;
    data.uniqueMessage = NoAdsView::GetText("pa_message_noAdInfo", "pa_message_noAdInfo_remove_ads_days");
    PopupManager::GetInstance().ShowPU<PopupMessage>(Popup::OpenFlags::None, data);
}

// No more ads.

void PopupNoAds::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, noAdsTextField, shopButton);
}

void PopupNoAds::OnCreate() {
    PopupBase::OnCreate();
    shopButton->clicked.Add(this, &PopupNoAds::OnShop);
}

void PopupNoAds::UpdatePopup(const PopupData& newData) {
    if (newData) onClose = newData->onClose;
    noAdsTextField->SetText(NoAdsView::GetText("ftue_noAds_1", "ftue_noAds_1_remove_ads_days"));
}

// Who waits for this popup waits for the shop.
void PopupNoAds::OnShop() {
    const auto next = std::exchange(onClose, nullptr);
    PopupManager::GetInstance().ClosePU([next] { DataFramework::Get<Popup::IShop>()->ShowShopPopup(PopupShopReason::Unknown, next); });
}

}  // namespace Corvex::Zuzivaz
