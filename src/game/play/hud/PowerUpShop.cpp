// The part of PowerUpManager that sells power-ups.
#include "game/config/records/Bundle.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/popups/PopupBoosterSale.h"
#include "game/popups/framework/PopupManager.h"
#include "game/store/GoodTypeExtensions.h"
#include "game/store/purchases/VirtualGoodsHandler.h"

namespace Corvex::Zuzivaz {

// Called when the player taps a power-up but has none left. Offers to sell one, which is then used at once. The level's time stands
// still until the player has decided.
void PowerUpManager::BuyPowerUp(PowerUpBase& powerUp) {
    const auto bundle = powerUp.GetBundle();   // contains the power-up
    if (!bundle) return;                       // the configuration has no such offer
    gameController->FreezeTime();
    // The highlight is sold in a small dialog above its button. But during a sale, all power-ups are sold in the same popup.
    const bool isSale = PowerUpBase::IsBoosterSaleRunning();
    if (powerUp.IsSoldInDialog() && !isSale) {
        ToggleHighlightDialog(powerUp);
    } else {
        ShowSalePopup(powerUp, *bundle);
    }
}

// Opens the small dialog that sells the highlight, or closes it after a second tap on the button. Instead of buying a highlight,
// the player can watch a video there to get one.
void PowerUpManager::ToggleHighlightDialog(PowerUpBase& highlight) {
    highlight.UpdatePrice();   // makes a new offer, so that a tap meant for a tile behind the dialog buys nothing
    const auto buy = [this, &highlight] { BuyHighlight(highlight); };
    // The highlight always has the same price, so `increasePrice` has no effect here.
    const auto useAfterVideo = [this, &highlight] { UseNewPowerUp(highlight, /*increasePrice=*/true); };
    const bool isOpen = GetHighlight()->ToggleBuyDialog(buy, useAfterVideo);
    if (!isOpen) gameController->UnfreezeTime();
}

// Opens the popup that sells a power-up during a level. `usualBundle` is what the player gets if there is no sale.
void PowerUpManager::ShowSalePopup(PowerUpBase& powerUp, const Bundle& usualBundle) {
    gameController->waitingForBoosterPurchase = true;   // keeps the player from tapping tiles, and the level's time from going on
    PopupBoosterSaleData data;
    data.selectedBundleType = powerUp.GetGoodType();
    data.powerUpButton = powerUp;   // a bought power-up flies there
    const bool hasBundleOnSale = !PopupBoosterSale::GetBundleIdOnSale(data.selectedBundleType).empty();
    if (!hasBundleOnSale) data.boosterBundleId = usualBundle.id;   // if this stays empty, the popup offers the bundle on sale
    data.onFinish = [self = Engine::Handle(this), button = Engine::Handle(powerUp)](bool isBought) {
        if (self) self->OnSaleFinished(*button, isBought);
    };
    Popup::PopupManager::GetInstance().ShowPopup<PopupBoosterSale>(Popup::OpenFlags::None, data);
}

// Called when the popup that sells power-ups has closed. If the player has bought one, it is used at once. The level's time has
// stood still while the popup was open, and goes on now.
void PowerUpManager::OnSaleFinished(PowerUpBase& powerUp, bool isBought) {
    if (isBought) {
        const bool isSale = PowerUpBase::IsBoosterSaleRunning();
        UseNewPowerUp(powerUp, /*increasePrice=*/!isSale);   // also resumes the time
    } else {
        gameController->UnfreezeTime();
    }
    gameController->ShowBannerAd();                      // the popup has hidden the ad below the board
    gameController->waitingForBoosterPurchase = false;   // the player can tap tiles again
}

// The highlight is a power-up that shows the player which tiles are free. Players who have none can buy one in a small dialog above
// its button. Called when they tap the price there. Sells the highlight, and uses it at once.
void PowerUpManager::BuyHighlight(PowerUpBase& highlight) {
    if (gameController->GetBlockInput()) return;
    if (!CheckUsable(highlight)) return;   // the free tiles are already highlighted, and a message has told the player
    const auto offer = highlight.GetOffer();
    if (!offer) return gameController->UnfreezeTime();   // there is nothing to buy, so the level goes on

    // The level's time has stood still since the dialog has opened. But if the player taps a tile meanwhile, it goes on. So this
    // stops it again.
    gameController->FreezeTime();
    const auto resumeTime = [controller = gameController] {
        if (controller) controller->UnfreezeTime();
    };
    const int firefliesInLevel = GetWatermarksInLevel().value_or(0);   // for analytics
    // If the player doesn't have enough gold, this opens the shop. The time then stands still until they close it.
    const bool isBought = DataFramework::Get<VirtualGoodsHandler>()->BuyOrShowShop(
        *offer, AnalyticsDataDispatching::ItemReceivedReason::BuyPowerUp,
        GoodTypeExtensions::ToPopupShopReason(highlight.GetGoodType()), /*afterShop=*/resumeTime, firefliesInLevel);
    if (isBought) UseNewPowerUp(highlight, /*increasePrice=*/true);   // also resumes the time
}

// Resumes the level's time, and uses a power-up that the player has just got. Most power-ups get more expensive with each purchase
// in the same level. The highlight has only one price, so `increasePrice` has no effect on it.
void PowerUpManager::UseNewPowerUp(PowerUpBase& powerUp, bool increasePrice) {
    gameController->UnfreezeTime();
    if (increasePrice) powerUp.SetBoughtCount(powerUp.GetBoughtCount() + 1);
    TriggerPowerUp(powerUp);
}

}  // namespace Corvex::Zuzivaz
