#include "game/store/page/ShopPiggyBankItem.h"

#include "engine/scene/ComponentTypes.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/store/page/ShopItemView.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/store/purchases/ProductMetadataExtension.h"

namespace Corvex::Purchasable {

REGISTER_COMPONENT(ShopPiggyBankItem)

void ShopPiggyBankItem::OnCreate() {
    GetComponent<ShopItemBarView>()->SetTexts(Translate("pu_pb_header"), Translate("shop_piggy_message"));
    GetPlayer().GetConsumables().PiggyBankGoldChanged().Add(*this, [this](auto&) { Refresh(); });
    Refresh();
}

// Called whenever the amount of gold in the piggy bank changes.
void ShopPiggyBankItem::Refresh() {
    const int gold = GetPlayer().GetConsumables().GetPiggyBankGold();
    const std::string& productId = DataFramework::Get<GameConfigBehaviour>()->GetUI().piggyBank.productId;
    const auto price = DataFramework::Get<IAPHandler>()->GetProductMeta(productId);
    GetComponent<ShopItemBarView>()->SetView(Engine::Sprite::Find("shop/piggy_bank"), GetAmountString(GoodType::Gold, gold),
                                             price ? ProductMetadataExtension::GetUserLocalizedPriceString(*price) : "");
}

}  // namespace Corvex::Purchasable
