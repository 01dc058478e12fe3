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
    AUTHORED(fields, store);
}

void PageStore::OnStart() {
    UIPageBase::OnStart();
    const auto note = [this](const Bundle&) { itemsBought = true; };
    DataFramework::Get<VirtualGoodsHandler>()->purchaseSucceeded.Add(*this, note);
    DataFramework::Get<IAPHandler>()->purchaseSucceeded.Add(*this, note);
    FocusOn(ShopFocus::None);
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
