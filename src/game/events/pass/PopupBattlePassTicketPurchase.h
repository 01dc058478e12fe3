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

    std::function<void()> onPurchase;       // once the player has seen what he bought
    Placement placement = Placement::GoldenRewardClaimAttempt;
    std::optional<Engine::UtcTime> endTime; // of the offer that opened it
    std::string offeredBundleId;            // what that adds to the ticket
};

// Sells the golden ticket. In a level a shuffle comes with it, in the same order, so that whoever pays has both however late the
// payment is.
class PopupBattlePassTicketPurchase : public PopupBase {
public:
    using Placement = BattlePassTicketPurchasePopupData::Placement;

    static const IStore::Product* GetProduct();   // none while the store isn't there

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
    std::shared_ptr<bool> isBought;
};

// The same in the pass's last days.
class PopupBattlePassDayLeft : public PopupBattlePassTicketPurchase {};

}  // namespace Corvex::Zuzivaz
