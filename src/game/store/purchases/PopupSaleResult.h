#pragma once

#include <string>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct SaleResultData : PopupDataBase {
    bool success = false;
    std::string headerLocKey, textLocKey;
    std::string amountText;        // of the goods; none are shown without it
    Engine::SpriteRef goodsIcon;

    static SaleResultData OfExtraLife();   // which he has by now: no gift box can hold it
};

// How a purchase ended.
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
