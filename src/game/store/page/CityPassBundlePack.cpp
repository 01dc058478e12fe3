#include "game/store/page/CityPassBundlePack.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/BattlePassSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/store/page/ICityPass.h"
#include "game/store/page/ShopItemView.h"

namespace Corvex::Purchasable {

REGISTER_COMPONENT(CityPassBundlePack)

// The event of the city pass can have a heading of its own. A tap on the item opens the popup that sells the pass.
void CityPassBundlePack::OnCreate() {
    const BattlePass* pass = GetPlayer().GetProgress().GetEvent<BattlePassSetting>().GetCurrentConfig();
    const bool hasOwnHeading = pass && !pass->shopHeaderLocTag.empty();
    ShopItemBarView& card = *GetComponent<ShopItemBarView>();
    card.SetTexts(Translate(hasOwnHeading ? pass->shopHeaderLocTag : "shop_cityPass"),
                  DataFramework::Get<ICityPass>()->GetRemainingTimeText());
    card.InjectAction([] { DataFramework::Get<ICityPass>()->ShowTicketPurchase(); });
}

void CityPassBundlePack::OnUpdate() {
    GetComponent<ShopItemBarView>()->SetMessage(DataFramework::Get<ICityPass>()->GetRemainingTimeText());
}

}  // namespace Corvex::Purchasable
