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
    Engine::Handle<PowerUpBase> powerUpButton;   // the goods fly to this button, or to boosterButton if that is set
    Engine::Handle<InterfaceBoost> boosterButton;   // selected for the level as soon as the player has bought the booster
    // Called exactly once: when the bought goods have arrived, or when the popup closes without a purchase.
    std::function<void(bool isBought)> onFinish;
    std::string boosterBundleId;   // if empty, the event BoosterSale decides which bundle is sold
    int watermarksInLevel = 0;
};

// Sells a power-up or a booster that the player has run out of. The bought goods then fly to their button. The popup
// doesn't open if there is nothing to sell.
class PopupBoosterSale : public PopupBase {
public:
    static std::string GetBundleIdOnSale(GoodType good);   // empty unless the event BoosterSale is running

    ErrorType CheckOpenConditions(const PopupData& data) override;
    float GetBgAlpha() const override { return 0.75f; }
    void ClosePopup() override;
    void ReturnToPool() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    struct Sale {
        Bundle bundle;
        const Product* product = nullptr;
        std::string header, description;   // text keys
    };
    static std::optional<Sale> FindSale(const PopupBoosterSaleData& data);
    static bool IsQuickSale(const PopupBoosterSaleData& data, const Product& product);

    void OnClickBuyButton();
    int GetStock() const;
    bool HasGoodsFromShop() const;
    CommandLibrary::CommandEnumerator Deliver();
    Engine::SceneObject& CreateFlyingItem(GoodType good) const;
    void EndWithoutPurchase();

    Engine::Handle<Engine::Text> headerText, descriptionText, amountText, priceText, oldPriceText;
    Engine::Handle<Engine::Image> goodImage;
    Engine::Handle<Engine::Button> buyButton;
    Engine::Handle<Engine::Transform> popupPanel;
    Engine::Handle<Engine::SceneObject> salePanel, flyObject;

    std::shared_ptr<PopupBoosterSaleData> puData;   // null after onFinish was called
    std::optional<GoldOffer> offer;
    bool isBought = false;
    int stockAtStart = 0;   // when the popup opened
};

}  // namespace Corvex::Zuzivaz
