#include "game/menu/PageStore.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/store/purchases/VirtualGoodsHandler.h"

namespace Corvex {

using Purchasable::ShopFocus;

REGISTER_COMPONENT(PageStore)

void PageStore::Describe(Engine::Fields& fields) {
    UIPageBase::Describe(fields);
    LIST_FIELDS(fields, store);
}

// This page of the menu is the shop. Players who leave it without buying anything may get an offer, so the page has to know whether
// they have bought something.
void PageStore::OnStart() {
    UIPageBase::OnStart();
    const auto onPurchase = [this](const Bundle&) { itemsBought = true; };
    DataFramework::Get<VirtualGoodsHandler>()->purchaseSucceeded.Add(*this, onPurchase);   // for gold
    DataFramework::Get<IAPHandler>()->purchaseSucceeded.Add(*this, onPurchase);            // for money
    FocusOn(ShopFocus::None);   // shows the usual items, without scrolling to the gold or the lives
}

void PageStore::FocusOn(ShopFocus focus) { store->UpdateItems(Purchasable::ShopViewStat::Collapsed, focus); }

void PageStore::OnScreenScrolledIn() {
    DataFramework::Get<Ads::IAdProvider>()->GetRewarded().LoadAd();
    itemsBought = false;
}

void PageStore::OnScreenScrolledOut() {
    FocusOn(ShopFocus::None);
    if (!itemsBought) DataFramework::Get<TriggerManager>()->ShowOnCloseStoreWithoutPurchase();
}

}  // namespace Corvex
