#include "game/store/piggybank/PiggyBankManager.h"

#include "engine/scene/ComponentTypes.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/PiggySaleSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/piggybank/GiftEffectPiggyBank.h"
#include "game/store/piggybank/PopupPiggyBankOverview.h"
#include "game/store/piggybank/PopupPiggyBankSale.h"
#include "game/store/purchases/StorePurchase.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Popup::OpenFlags;
using Popup::PopupManager;

REGISTER_COMPONENT(PiggyBankManager)

namespace {

int GetGold() { return GetPlayer().GetConsumables().GetPiggyBankGold(); }
const UserInterface::PiggyBank& GetRules() { return DataFramework::Get<GameConfigBehaviour>()->GetUI().piggyBank; }

int GetSalePercentage() {
    const PiggySale* sale = GetPlayer().GetProgress().GetEvent<PiggySaleSetting>().GetCurrentSale();
    return sale ? sale->GetCurrentSalePercentage() : 0;
}

// What a sale has added lies in a gift of its own.
void ShowGift(int gold, int extraGold, std::function<void()> onClose) {
    Zuzivaz::GiftEffectDataPiggy data;
    data.onClose = std::move(onClose);
    data.gift.giftType = GiftType::Pig;
    data.gift.goods.Set(GoodType::Gold, gold);
    data.additionalGift.goods.Set(GoodType::Gold, extraGold);
    data.onHold[GoodType::Gold] = GetPlayer().GetConsumables().Hold(GoodType::Gold, gold + extraGold);   // counted as one
    if (extraGold > 0) {
        PopupManager::GetInstance().ShowPU<Zuzivaz::GiftEffectPiggyBank>(OpenFlags::None, data);
    } else {
        PopupManager::GetInstance().ShowPU<Zuzivaz::GiftEffect>(OpenFlags::None, data);
    }
}

}  // namespace

void PiggyBankManager::OnStart() {
    const auto update = [this](auto&) { UpdateStatus(); };
    GetPlayer().GetConsumables().PiggyBankGoldChanged().Add(*this, update);
    GetPlayer().GetProgress().PlayedFTUEsChanged().Add(*this, update);
    UpdateStatus();
}

PiggyBankManager::Status PiggyBankManager::FindStatus() {
    const int gold = GetGold();
    if (gold == 0 && !FTUEManager::GetInstance()->HasPlayedFTUE<PiggyBankFTUE>()) return Status::Locked;
    if (gold < GetRules().minGoldPurchase) return Status::NotPurchasable;
    return gold >= GetRules().maxGoldPurchase ? Status::Full : Status::Purchasable;
}

// An empty one takes gifts again.
void PiggyBankManager::UpdateStatus() {
    if (GetGold() == 0) GetPlayer().GetSettings().SetPiggyGiftsAfterFullGiven(0);
    const Status now = FindStatus();
    if (std::exchange(status, now) != now) statusChange();
}

// --- Breaking it

int PiggyBankManager::GetPurchaseGold() const { return GetGold() + GetGold() * GetSalePercentage() / 100; }

// A payment may take days. What is collected until then is the player's, too, on the terms of today.
void PiggyBankManager::Buy(StorePurchase& purchase) {
    const int saved = GetGold();
    if (saved < 1) return;   // he has just broken it on his other phone
    IAPHandler::Order order;
    order.isPiggy = true;
    order.goldValue = GetPurchaseGold();
    order.goldFactor = 1 + GetSalePercentage() * 0.01;
    purchase.BuyIPAProduct(GetRules().productId, order, [saved, &purchase](const Bundle& bought) {
        ShowGift(saved, bought[GoodType::Gold] - saved, purchase.ClosePopup());
    });
}

CommandLibrary::CommandEnumerator PiggyBankManager::ShowPiggyBankSalePU() {
    PopupManager& popups = PopupManager::GetInstance();
    const auto wantsBank = std::make_shared<bool>(false);
    Zuzivaz::PiggySalePopupData data;
    data.openBank = [wantsBank] { *wantsBank = true; };
    co_yield popups.ShowUnasked<Zuzivaz::PopupPiggyBankSale>(data);
    if (*wantsBank) co_yield popups.ShowPUAndWaitForClose(&Zuzivaz::PopupPiggyBankOverviewBase::GetPuForStatus());
}

// --- Shaking it

// Not while it may be paid for already: that gold is the player's.
bool PiggyBankManager::CanShake() const {
    return status == Status::Full && !DataFramework::Get<IAPHandler>()->MayBePaid(GetRules().productId);
}

void PiggyBankManager::Shake() {
    shaken.Set(GoodType::Gold, GetRules().coinsShakeReward);
    GetPlayer().GetConsumables().GrantUnseen(
        {ItemAction::Bonus, ItemReceivedReason::PiggyBankAd, ItemReceivedReasonGroup::PiggyBank}, shaken,
        {{GoodType::PiggyGold, GetGold()}});
    GetPlayer().BeginSaving();
    GetPlayer().SyncWithServer();
}

void PiggyBankManager::ShowShakenGold(std::function<void()> onClose) {
    Zuzivaz::GiftEffectData data;
    data.onClose = std::move(onClose);
    data.gift = {.goods = std::exchange(shaken, {}), .giftType = GiftType::Pig};
    PopupManager::GetInstance().ShowPU<Zuzivaz::GiftEffect>(OpenFlags::None, data);
}

}  // namespace Corvex
