#include "game/menu/PageStore.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/backend/GameConfigLoader.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/store/purchases/ShopProductManager.h"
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
    UserDataBehaviour& player = GetPlayer();
    const auto rebuild = [this](auto&&...) { Refresh(ShopFocus::None, true); };
    const auto remember = [this](Setting<>&) { requireForceRefresh = true; };
    player.GetConsumables().HasFirstAdditionalHeartChanged().Add(*this, rebuild);
    player.GetSettings().ShopTierChanged().Add(*this, remember);
    player.GetSettings().IsPayerChanged().Add(*this, remember);
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(*this, rebuild);
    DataFramework::Get<ShopProductManager>()->ready.Add(*this, rebuild);
    const auto note = [this](const Bundle&) { itemsBought = true; };
    DataFramework::Get<VirtualGoodsHandler>()->purchaseSucceeded.Add(*this, note);
    DataFramework::Get<IAPHandler>()->purchaseSucceeded.Add(*this, note);
    Refresh(ShopFocus::None, false);
}

void PageStore::Refresh(ShopFocus focus, bool force) {
    store->UpdateItems(Purchasable::ShopViewStat::Collapsed, focus, force);
}

void PageStore::OnScreenScrolledIn() {
    DataFramework::Get<Ads::IAdProvider>()->GetRewarded().LoadAd();
    if (std::exchange(requireForceRefresh, false)) Refresh(ShopFocus::None, true);
    itemsBought = false;
}

void PageStore::OnScreenScrolledOut() {
    Refresh(ShopFocus::None, true);
    if (!itemsBought) DataFramework::Get<TriggerManager>()->ShowOnCloseStoreWithoutPurchase();
}

}  // namespace Corvex
