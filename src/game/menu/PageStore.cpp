#include "game/menu/PageStore.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/store/purchases/ShopProductManager.h"

namespace Corvex {

using Purchasable::ShopFocus;

REGISTER_COMPONENT(PageStore)

void PageStore::Describe(Engine::Fields& fields) {
    UIPageBase::Describe(fields);
    AUTHORED(fields, store);
}

void PageStore::OnStart() {
    UIPageBase::OnStart();
    UserDataBehaviour& player = *DataFramework::Get<UserDataBehaviour>();
    const auto rebuild = [this](auto&&...) { Refresh(ShopFocus::None, true); };
    const auto remember = [this](Setting<>&) { requireForceRefresh = true; };
    player.GetConsumables().HasFirstAdditionalHeartChanged().Add(*this, rebuild);
    player.GetSettings().ShopTierChanged().Add(*this, remember);
    player.GetSettings().IsPayerChanged().Add(*this, remember);
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(*this, rebuild);
    DataFramework::Get<ShopProductManager>()->ready.Add(*this, rebuild);
    Refresh(ShopFocus::None, false);
}

void PageStore::Refresh(ShopFocus focus, bool force) {
    store->UpdateItems(Purchasable::ShopViewStat::Collapsed, focus, force);
}

void PageStore::OnScreenScrolledIn() {
    DataFramework::Get<Ads::IAdProvider>()->GetRewarded().LoadAd();
    if (std::exchange(requireForceRefresh, false)) Refresh(ShopFocus::None, true);
}

void PageStore::OnScreenScrolledOut() { Refresh(ShopFocus::None, true); }

}  // namespace Corvex
