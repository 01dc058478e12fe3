#include "game/store/purchases/PiggyBankManager.h"

#include "engine/scene/ComponentTypes.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/store/purchases/StorePurchase.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {

REGISTER_COMPONENT(PiggyBankManager)

namespace {

int GetGold() { return GetPlayer().GetConsumables().GetPiggyBankGold(); }
const UserInterface::PiggyBank& GetRules() { return DataFramework::Get<GameConfigBehaviour>()->GetUI().piggyBank; }

}  // namespace

void PiggyBankManager::OnStart() {
    GetPlayer().GetConsumables().PiggyBankGoldChanged().Add(*this, [this](auto&) { UpdateStatus(); });
    UpdateStatus();
}

PiggyBankManager::Status PiggyBankManager::FindStatus() {
    const int gold = GetGold();
    if (gold >= GetRules().maxGoldPurchase) return Status::Full;
    if (gold >= GetRules().minGoldPurchase) return Status::Purchasable;
    return gold > 0 || FTUEManager::GetInstance()->HasPlayedFTUE("PiggyBankFTUE") ? Status::NotPurchasable : Status::Locked;
}

// An empty one takes gifts again.
void PiggyBankManager::UpdateStatus() {
    if (GetGold() == 0) GetPlayer().GetSettings().SetPiggyGiftsAfterFullGiven(0);
    const Status now = FindStatus();
    if (std::exchange(status, now) != now) statusChange();
}

void PiggyBankManager::Buy(StorePurchase& purchase) {
    IAPHandler::Order order;
    order.goldValue = GetGold();
    order.isPiggy = true;
    purchase.BuyIPAProduct(GetRules().productId, order);
}

}  // namespace Corvex
