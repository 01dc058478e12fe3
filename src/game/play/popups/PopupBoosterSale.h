#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/config/records/Bundle.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

class PowerUpBase;

struct PopupBoosterSaleData : PopupDataBase {
    GoodType selectedBundleType = GoodType::PowerUpBomb;
    Engine::Handle<PowerUpBase> powerUpButton;
    std::function<void(bool isBought)> onFinish;
    std::string boosterBundleId;   // what is sold
    int watermarksInLevel = 0;
};

// Sells a few of a power-up when the player has none. What is bought doesn't fly to its button yet, and sales have no
// look of their own.
class PopupBoosterSale : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.75f; }
    void ClosePU(int closeLevel = 0) override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void OnClickBuyButton();
    void Finish(bool isBought);

    Engine::Handle<Engine::Text> headerText, descriptionText, amountText, priceText;
    Engine::Handle<Engine::Image> goodImage;
    Engine::Handle<Engine::Button> buyButton;

    std::shared_ptr<PopupBoosterSaleData> puData;
    std::optional<Bundle> powerUpBundle;
    bool buyButtonClicked = false;
};

}  // namespace Corvex::Zuzivaz
