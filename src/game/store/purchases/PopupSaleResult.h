#pragma once

#include <string>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct SaleResultData : PopupDataBase {
    bool success = false;
    std::string headerLocKey, textLocKey;
    std::string amountText;   // amount of the goods; if this is empty, no goods are shown
    Engine::SpriteRef goodsIcon;

    // Returns the data for an additional life, which can't be shown in a gift box. The life must already have been granted.
    static SaleResultData OfExtraLife();
};

// Shows the result of a purchase.
class PopupSaleResult : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;
    void OnEnable() override;

private:
    Engine::Handle<Engine::Text> resultText, headerText, amountText;
    Engine::Handle<Engine::Transform> background;
    Engine::Handle<Engine::SceneObject> goodsBox;
    Engine::Handle<Engine::Image> goodsIcon;
    float heightBoxOn = 0, heightBoxOff = 0;
    bool isSuccess = false;
};

}  // namespace Corvex::Zuzivaz
