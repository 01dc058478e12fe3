#include "game/store/page/StoreCountBubble.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/ads/FreeGoldAdManager.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/purchases/ShopProductManager.h"

namespace Corvex {

REGISTER_COMPONENT(StoreCountBubble)

void StoreCountBubble::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, bubble, amountText); }

// The badge on the shop's button shows whether there is free gold. This updates it whenever that may have changed.
void StoreCountBubble::OnCreate() {
    DataFramework::Get<Zuzivaz::FreeGoldAdManager>()->freeGoldAdStateChanged.Add(this, &StoreCountBubble::Refresh);
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(this, &StoreCountBubble::Refresh);
    DataFramework::Get<ShopProductManager>()->ready.Add(this, &StoreCountBubble::Refresh);
    GetPlayer().GetSettings().ShopTierChanged().Add(*this, [this](auto&) { Refresh(); });   // can change when the player pays
    Refresh();
}

// The badge shows a 1 while the player can watch a video in the shop to get gold. Players who have paid don't see it.
void StoreCountBubble::Refresh() {
    const bool hasEverPaid = GetPlayer().GetSettings().GetShopTier() > 0;   // the tier is the highest price so far
    const bool hasVideo = DataFramework::Get<Zuzivaz::FreeGoldAdManager>()->IsOffered();
    const bool isVideoInShop = hasVideo && DataFramework::Get<ShopProductManager>()->IsReady();   // else it only offers lives
    const bool hasFreeGold =
        isVideoInShop && !hasEverPaid && DataFramework::Get<GameConfigBehaviour>()->GetAdsConfiguration().IsFreeGoldAllowed();
    bubble->SetActive(hasFreeGold);
    amountText->SetText(hasFreeGold ? "1" : "0");
}

}  // namespace Corvex
