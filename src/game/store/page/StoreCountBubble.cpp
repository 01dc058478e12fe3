#include "game/store/page/StoreCountBubble.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/ads/FreeGoldAdManager.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

REGISTER_COMPONENT(StoreCountBubble)

void StoreCountBubble::Describe(Engine::Fields& fields) { AUTHORED(fields, bubble, amountText); }

void StoreCountBubble::OnCreate() {
    DataFramework::Get<Zuzivaz::FreeGoldAdManager>()->freeGoldAdStateChanged.Add(this, &StoreCountBubble::Recount);
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(this, &StoreCountBubble::Recount);
    GetPlayer().GetSettings().ShopTierChanged().Add(*this, [this](auto&) { Recount(); });
    Recount();
}

void StoreCountBubble::Recount() {
    const int count = DataFramework::Get<Zuzivaz::FreeGoldAdManager>()->ShowButton() &&
                      DataFramework::Get<GameConfigBehaviour>()->GetAdsConfiguration().IsFreeGoldAllowed() &&
                      GetPlayer().GetSettings().GetShopTier() <= 0;
    bubble->SetActive(count > 0);
    amountText->SetText(fmt::to_string(count));
}

}  // namespace Corvex
