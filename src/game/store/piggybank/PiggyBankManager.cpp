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

// Shows the gold from the piggy bank as a gift. Additional gold from a sale is shown as a second gift.
void ShowGift(int gold, int extraGold, std::function<void()> onClose) {
    Zuzivaz::GiftEffectDataPiggy data;
    data.onClose = std::move(onClose);
    data.gift.giftType = GiftType::Pig;
    data.gift.goods.Set(GoodType::Gold, gold);
    data.additionalGift.goods.Set(GoodType::Gold, extraGold);
    GetPlayer().GetConsumables().HideUntilSeen(data.additionalGift.goods);   // the popup does the same for `gift`
    if (extraGold > 0) {
        PopupManager::GetInstance().ShowPopup<Zuzivaz::GiftEffectPiggyBank>(OpenFlags::None, data);
    } else {
        PopupManager::GetInstance().ShowPopup<Zuzivaz::GiftEffect>(OpenFlags::None, data);
    }
}

}  // namespace

// The status depends on how much gold is in the piggy bank, and on whether the player has played its tutorial (FTUE).
void PiggyBankManager::OnStart() {
    const auto update = [this](auto&) { UpdateStatus(); };
    GetPlayer().GetConsumables().PiggyBankGoldChanged().Add(*this, update);
    GetPlayer().GetProgress().PlayedFTUEsChanged().Add(*this, update);
    UpdateStatus();
}

// The piggy bank is locked until the player gets the first gold for it. When they have played its tutorial, it stays unlocked, even
// if it is empty.
PiggyBankManager::Status PiggyBankManager::FindStatus() {
    const int gold = GetGold();
    if (gold == 0 && !FTUEManager::GetInstance()->HasPlayedFTUE<PiggyBankFTUE>()) return Status::Locked;
    if (gold < GetRules().minGoldPurchase) return Status::NotPurchasable;
    return gold >= GetRules().maxGoldPurchase ? Status::Full : Status::Purchasable;
}

void PiggyBankManager::UpdateStatus() {
    // While the piggy bank is full, only a limited number of gifts contain gold for it. Count them from 0 again when it is empty.
    if (GetGold() == 0) GetPlayer().GetSettings().SetPiggyGiftsAfterFullGiven(0);
    const Status oldStatus = std::exchange(status, FindStatus());
    if (status != oldStatus) statusChange();
}

// --- Opening the piggy bank

int PiggyBankManager::GetPurchaseGold() const { return GetGold() + GetGold() * GetSalePercentage() / 100; }

// Levels fill the player's piggy bank with gold. This is called when they want to pay money to open it, and get this gold. During a
// sale, they get a bonus.
void PiggyBankManager::Buy(StorePurchase& purchase) {
    const int goldInBank = GetGold();
    if (goldInBank < 1) return;   // the player has just opened the piggy bank on another device
    IAPHandler::Order order;
    order.isPiggy = true;
    order.goldValue = GetPurchaseGold();   // with the bonus
    // The payment can take days, and the player also gets the gold that they collect until then. This factor adds the same bonus to
    // it, even if the sale is over.
    order.goldFactor = 1 + GetSalePercentage() * 0.01;
    // Called after the payment. `purchase` calls this function itself, so the reference is still valid.
    const auto showGold = [goldInBank, &purchase](const Bundle& bought) {
        const int bonusGold = bought[GoodType::Gold] - goldInBank;
        ShowGift(goldInBank, bonusGold, /*onClose=*/purchase.ClosePopupAndTakeOnClose());
    };
    purchase.BuyProduct(GetRules().productId, order, showGold);
}

// Announces the sale if the player isn't busy. If they want to see the piggy bank, opens its popup afterwards.
CommandLibrary::CommandEnumerator PiggyBankManager::ShowPiggyBankSale() {
    PopupManager& popups = PopupManager::GetInstance();
    const auto wantsBank = std::make_shared<bool>(false);
    Zuzivaz::PiggySalePopupData data;
    data.onBankWanted = [wantsBank] { *wantsBank = true; };
    co_yield popups.ShowIfFree<Zuzivaz::PopupPiggyBankSale>(data);
    if (*wantsBank) co_yield popups.ShowPopupAndWait(&Zuzivaz::PopupPiggyBankOverviewBase::GetPopupForStatus());
}

// --- Shaking the piggy bank

// The player has watched a video to shake the full piggy bank. They get a few coins, and lose the rest of the gold in it.
// The gold counter doesn't include the coins yet: ShowShakenGold() lets the player see them arrive there.
void PiggyBankManager::Shake() {
    const UserConsumables::Goods lostGold = {{GoodType::PiggyGold, GetGold()}};
    shakenGold.Set(GoodType::Gold, GetRules().coinsShakeReward);   // kept for ShowShakenGold()
    GetPlayer().GetConsumables().GrantUnseen(
        {ItemAction::Bonus, ItemReceivedReason::PiggyBankAd, ItemReceivedReasonGroup::PiggyBank}, shakenGold, lostGold);
    GetPlayer().StartSaving();
    GetPlayer().SyncWithServer();
}

// Shows the coins that have fallen out when the player shook the piggy bank. Shake() has already granted them.
void PiggyBankManager::ShowShakenGold(std::function<void()> onClose) {
    Zuzivaz::GiftEffectData data;
    data.onClose = std::move(onClose);
    data.gift = {.goods = std::exchange(shakenGold, {}), .giftType = GiftType::Pig};
    PopupManager::GetInstance().ShowPopup<Zuzivaz::GiftEffect>(OpenFlags::None, data);
}

}  // namespace Corvex
