#pragma once

#include "game/events/wheel/PopupDailySpin.h"

namespace Corvex {
class StorePurchase;
}

namespace Corvex::Zuzivaz {

// The popup of the golden wheel, which the player pays to spin once. An inner wheel may turn at the same time, and multiplies the
// prize. If the game ends after the payment, the player can spin the next time they open this popup.
class PopupDailySpinGolden : public PopupDailySpin {
public:
    bool GetPlayOpenSound() const override { return false; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;
    void OnFadedIn() override;
    void OnCloseButton() override;

    Wheel GetWheel() const override { return Wheel::Golden; }
    void ShowReadyButtons() override;
    std::string GetBottomText() const override;
    std::vector<Engine::Handle<SpinWheelView>> GetWheels() const override;
    Bundle GetPrize() const override;
    Bundle GrantPrize() override;
    void Leave() override;
    void ReportTurn(const std::string& action) const override;

private:
    void BuySpin();
    CommandLibrary::CommandEnumerator AskBeforeClosing();

    Engine::Handle<SpinWheelView> multiplierSpin;
    Engine::Handle<Engine::SceneObject> hub;   // shown if there is no inner wheel
    Engine::Handle<Engine::Button> purchaseButton;
    Engine::Handle<Engine::Text> priceText;
    Engine::Handle<StorePurchase> purchase;
    std::string ticketId;                      // ID of the bundle that the player buys to spin the wheel
    bool isAskingBeforeClosing = false;
};

}  // namespace Corvex::Zuzivaz
