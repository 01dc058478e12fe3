#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/framework/PopupBase.h"
#include "game/store/purchases/GoldOffer.h"

namespace Corvex {
struct Product;
}

namespace Corvex::Zuzivaz {

class InterfaceBoost;
class PowerUpBase;

struct PopupBoosterSaleData : PopupDataBase {
    GoodType selectedBundleType = GoodType::PowerUpBomb;
    Engine::Handle<PowerUpBase> powerUpButton;        // for which it is bought: one of these, or none
    Engine::Handle<InterfaceBoost> boosterButton;
    std::function<void(bool isBought)> onFinish;      // once, when all of it has arrived
    std::string boosterBundleId;                      // empty: what the sale of all boosters has
    int watermarksInLevel = 0;
};

// Sells a pack of what the player lacks, which then flies to its button. It doesn't open when there is nothing to sell.
class PopupBoosterSale : public PopupBase {
public:
    static std::string GetBundleIdOnSale(GoodType good);   // while all boosters are on sale; else empty

    ErrorType CheckOpenConditions(const PopupData& data) override;
    float GetBgAlpha() const override { return 0.75f; }
    void ClosePU() override;
    void Hide() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    struct Sale {
        Bundle bundle;
        const Product* product = nullptr;
        std::string header, description;   // keys of texts
    };
    static std::optional<Sale> FindSale(const PopupBoosterSaleData& data);
    static bool IsQuickSale(const PopupBoosterSaleData& data, const Product& product);

    void OnClickBuyButton();
    CommandLibrary::CommandEnumerator Deliver();
    void GiveUp();

    Engine::Handle<Engine::Text> headerText, descriptionText, amountText, priceText, oldPriceText;
    Engine::Handle<Engine::Image> goodImage;
    Engine::Handle<Engine::Button> buyButton;
    Engine::Handle<Engine::Transform> popupPanel;
    Engine::Handle<Engine::SceneObject> salePanel, flyObject;

    std::shared_ptr<PopupBoosterSaleData> puData;   // from when it is asked for, until whoever waits has his answer
    std::optional<GoldOffer> offer;
    bool buyButtonClicked = false;
};

}  // namespace Corvex::Zuzivaz
