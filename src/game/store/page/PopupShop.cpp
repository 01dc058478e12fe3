#include "game/store/page/PopupShop.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/store/purchases/IAPHandler.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;
using Purchasable::NoAdsView;

REGISTER_COMPONENT(PopupShop)

void PopupShop::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, store, adHelpButton);
}

void PopupShop::OnCreate() {
    PopupBase::OnCreate();
    adHelpButton->clicked.Add(this, &PopupShop::OnAdHelpPressed);
    GetObject().Find("Panel/CloseButton")->GetTransform().SetAsLastSibling();   // in front of the list
}

ErrorType PopupShop::CheckOpenConditions(const PopupData& data) {
    return IAPHandler::IsInitialized() ? ErrorType::None : ErrorType::UnknownProductMeta;
}

// The data is optional. It can say that the popups below the shop move off the screen (hidesPopupsBelow).
void PopupShop::UpdatePopup(const PopupData& newData) {
    if (!newData) return;
    const auto data = Expect<ShopPopupData>(newData);
    if (!data) return;
    hidesPopupsBelow = data->hidesPopupsBelow;
}

void PopupShop::OnEnable() {
    PopupBase::OnEnable();
    // Scroll to the gold, because the player has opened the shop to get some.
    store->UpdateItems(Purchasable::ShopViewStat::Expanded, Purchasable::ShopFocus::Coins);
    PopupManager::GetInstance().UpdateLayers();
}

void PopupShop::OnAdHelpPressed() {
    ShowNotice(NoAdsView::GetText("pa_message_noAdInfo", "pa_message_noAdInfo_remove_ads_days"));
}

}  // namespace Corvex::Zuzivaz
