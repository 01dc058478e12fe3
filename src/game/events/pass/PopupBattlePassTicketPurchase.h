#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/core/Clock.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/popups/framework/PopupBase.h"
#include "game/store/purchases/IStore.h"

namespace Corvex {
class StorePurchase;
}

namespace Corvex::Zuzivaz {

struct BattlePassTicketPurchasePopupData : PopupDataBase {
    enum class Placement { GoldenRewardClaimAttempt, GoldenTicketClicked, BattlePassPUCloseWithoutGold, DayLeftPU, InGame };

    std::function<void()> onPurchase;         // called when the player has seen what they have bought
    Placement placement = Placement::GoldenRewardClaimAttempt;
    std::optional<Engine::UtcTime> endTime;   // end of the offer that opened this popup
    std::string offeredBundleId;              // the offer adds this bundle to the golden ticket
};

// Sells the golden ticket. If the popup opens in a level, the player also gets a shuffle. The ticket and the
// shuffle are in the same order, so the player gets both even if the payment is confirmed late.
class PopupBattlePassTicketPurchase : public PopupBase {
public:
    using Placement = BattlePassTicketPurchasePopupData::Placement;

    static const IStore::Product* GetProduct();   // null while the store isn't ready

    float GetBgAlpha() const override { return 0.75f; }
    ErrorType CheckOpenConditions(const PopupData& data) override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void PurchaseGoldenTicket();

    Engine::Handle<Engine::Button> purchaseButton;
    Engine::Handle<Engine::Text> priceText, timerText;
    Engine::Handle<Engine::SceneObject> shuffleGO, timerGO;
    Engine::Handle<StorePurchase> purchase;

    std::shared_ptr<BattlePassTicketPurchasePopupData> puData;
    std::shared_ptr<bool> isTicketBought;
};

// Sells the golden ticket in the last days of the city pass.
class PopupBattlePassDayLeft : public PopupBattlePassTicketPurchase {};

}  // namespace Corvex::Zuzivaz
