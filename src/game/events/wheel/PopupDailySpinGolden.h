#pragma once

#include "game/events/wheel/PopupDailySpin.h"

namespace Corvex {
class StorePurchase;
}

namespace Corvex::Zuzivaz {

// The golden wheel, whose one turn is bought. An inner wheel turns with it, and multiplies the prize. Whoever has paid
// needs no store any more: his spin waits for him here.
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
    Bundle GrantPrize() override;
    void Leave() override;
    void ReportTurn(const std::string& action) const override;

private:
    void PurchaseActivation();
    CommandLibrary::CommandEnumerator CheckClose();

    Engine::Handle<SpinWheelView> multiplierSpin;
    Engine::Handle<Engine::SceneObject> hub;       // in its place, without it
    Engine::Handle<Engine::Button> purchaseButton;
    Engine::Handle<Engine::Text> priceText;
    Engine::Handle<StorePurchase> purchase;
    std::string ticketId;                          // the bundle that pays for the spin
    bool isInCloseCheck = false;
};

}  // namespace Corvex::Zuzivaz
