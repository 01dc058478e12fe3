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

// Called when the player taps a power-up but has none left. Opens the popup that sells it, and uses it at once if they buy it. Time
// is frozen until they have decided. Unless there is a sale, the highlight is sold in a dialog of its own.
void PowerUpManager::BuyPowerUp(PowerUpBase& powerUp) {
    const auto bundle = powerUp.GetBundle();
    if (!bundle) return;
    gameController->FreezeTime();
    const bool isSale = PowerUpBase::IsBoosterSaleRunning();
    if (powerUp.IsSoldInDialog() && !isSale) {
        const auto buy = [this, &powerUp] { BuyHighlight(powerUp); };
        // The price of the highlight never rises, whatever `increasePrice` says.
        const auto useForVideo = [this, &powerUp] { UseNewPowerUp(powerUp, /*increasePrice=*/true); };
        const bool isOpen = GetHighlight()->ToggleBuyDialog(buy, useForVideo);   // a second tap closes the dialog
        if (!isOpen) gameController->ResumeTime();
        return;
    }
    gameController->waitingForBoosterPurchase = true;   // closing the pause menu doesn't resume the time then
    PopupBoosterSaleData data;
    data.selectedBundleType = powerUp.GetGoodType();
    data.powerUpButton = powerUp;
    const bool hasBundleOnSale = !PopupBoosterSale::GetBundleIdOnSale(data.selectedBundleType).empty();
    if (!hasBundleOnSale) data.boosterBundleId = bundle->id;   // otherwise the popup chooses the bundle on sale
    data.onFinish = [self = Engine::Handle(this), button = Engine::Handle(powerUp)](bool isBought) {
        if (self) self->OnSaleFinished(*button, isBought);
    };
    Popup::PopupManager::GetInstance().ShowPopup<PopupBoosterSale>(Popup::OpenFlags::None, data);
}

// Called when the popup that sells power-ups has closed. The level's time has stood still until now. If the player has bought the
// power-up, it is used at once.
void PowerUpManager::OnSaleFinished(PowerUpBase& powerUp, bool isBought) {
    if (isBought) {
        // Each purchase in a level raises the price, except during a sale.
        UseNewPowerUp(powerUp, /*increasePrice=*/!PowerUpBase::IsBoosterSaleRunning());   // also resumes the time
    } else {
        gameController->ResumeTime();
    }
    gameController->ShowBannerAd();
    gameController->waitingForBoosterPurchase = false;
}

// Called when the player taps the price in the dialog that sells the highlight. Sells it, and uses it at once. Time has been frozen
// since the dialog opened, unless the player has tapped a tile.
void PowerUpManager::BuyHighlight(PowerUpBase& highlight) {
    // Players can make moves while the dialog is open. After that, the highlight may have no effect any more.
    if (gameController->GetBlockInput() || !CheckUsable(highlight)) return;
    const auto resumeTime = [controller = gameController] {
        if (controller) controller->ResumeTime();
    };
    const auto offer = highlight.GetOffer();
    if (!offer) return resumeTime();   // there is nothing to buy, so the level goes on
    gameController->FreezeTime();   // until the player has the highlight, or has closed the shop, which opens if they need gold
    const int firefliesInLevel = GetWatermarksInLevel().value_or(0);   // for analytics
    const bool isBought = DataFramework::Get<VirtualGoodsHandler>()->BuyOrShowShop(
        *offer, AnalyticsDataDispatching::ItemReceivedReason::BuyPowerUp,
        GoodTypeExtensions::ToPopupShopReason(highlight.GetGoodType()), /*afterShop=*/resumeTime, firefliesInLevel);
    if (isBought) UseNewPowerUp(highlight, /*increasePrice=*/true);   // also resumes the time
}

// Resumes the level's time, and uses a power-up that the player has just got. Most power-ups get more expensive with each purchase
// in the same level. The highlight has only one price, so `increasePrice` has no effect on it.
void PowerUpManager::UseNewPowerUp(PowerUpBase& powerUp, bool increasePrice) {
    gameController->ResumeTime();
    if (increasePrice) powerUp.SetBoughtCount(powerUp.GetBoughtCount() + 1);
    TriggerPowerUp(powerUp);
}

}  // namespace Corvex::Zuzivaz
