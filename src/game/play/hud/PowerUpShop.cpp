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

void PowerUpManager::BuyPowerUp(PowerUpBase& powerUp) {
    const auto bundle = powerUp.GetBundle();
    if (!bundle) return;
    gameController->FreezeTime();
    const bool isSale = PowerUpBase::UseBoosterSale();
    if (powerUp.HasSubMenu() && !isSale) {
        const bool isOpen =
            GetHighlight()->ToggleBuyDialog([this, &powerUp] { TryBuyPowerUp(powerUp); },
                                            [this, &powerUp] { ActivatePowerUpAndIncreaseBoughtCount(powerUp, true); });
        if (!isOpen) gameController->ResumeTime();
        return;
    }
    gameController->waitingForBoosterPurchase = true;
    PopupBoosterSaleData data;
    data.selectedBundleType = powerUp.GetGoodType();
    data.powerUpButton = powerUp;
    if (PopupBoosterSale::GetBundleIdOnSale(data.selectedBundleType).empty()) data.boosterBundleId = bundle->id;
    data.onFinish = [self = Engine::Handle(this), button = Engine::Handle(powerUp)](bool isBought) {
        if (self) self->OnSaleFinished(*button, isBought);
    };
    Popup::PopupManager::GetInstance().ShowPU<PopupBoosterSale>(Popup::OpenFlags::None, data);
}

void PowerUpManager::OnSaleFinished(PowerUpBase& powerUp, bool isBought) {
    if (isBought) {
        ActivatePowerUpAndIncreaseBoughtCount(powerUp, !PowerUpBase::UseBoosterSale());
    } else {
        gameController->ResumeTime();
    }
    gameController->ShowBannerAd();
    gameController->waitingForBoosterPurchase = false;
}

// Called by the dialog that sells the highlight. Players can make moves while this dialog is open, so check again whether
// the power-up has an effect.
void PowerUpManager::TryBuyPowerUp(PowerUpBase& powerUp) {
    if (gameController->GetBlockInput() || !CheckUsable(powerUp)) return;
    gameController->FreezeTime();
    const auto offer = powerUp.GetOffer();
    if (!offer) return gameController->ResumeTime();
    const bool isBought = DataFramework::Get<VirtualGoodsHandler>()->BuyOrShowShop(
        *offer, AnalyticsDataDispatching::ItemReceivedReason::BuyPowerUp,
        GoodTypeExtensions::ToPopupShopReason(powerUp.GetGoodType()), GetWatermarksInLevel().value_or(0),
        [controller = gameController] {
            if (controller) controller->ResumeTime();
        });
    if (isBought) ActivatePowerUpAndIncreaseBoughtCount(powerUp, true);
}

void PowerUpManager::ActivatePowerUpAndIncreaseBoughtCount(PowerUpBase& powerUp, bool increasePrice) {
    gameController->ResumeTime();
    if (increasePrice) powerUp.SetBoughtCount(powerUp.GetBoughtCount() + 1);
    TriggerPowerUp(powerUp);
}

}  // namespace Corvex::Zuzivaz
