#pragma once

#include "engine/text/Text.h"
#include "game/widgets/items/GoodAssets.h"

namespace Corvex::Zuzivaz {

// The icon of a good, with its amount or its duration.
class BaseGoodIcon : public Engine::Component {
public:
    void Init(int amount, IconType iconType);
    void Init(int amount, GoodType goodType);
    void Init(int amount, Engine::SpriteRef goodSprite, bool useDuration);   // hidden if `amount` is 0

    bool GetEnabled() const { return GetIconEnabled(); }
    void SetEnabled(bool enabled);

    void Describe(Engine::Fields& fields) override;

protected:
    virtual bool GetIconEnabled() const = 0;
    virtual void SetIconEnabled(bool enabled) = 0;
    virtual void SetSprite(Engine::SpriteRef sprite) = 0;

    void OnCreate() override;

private:
    std::string FormatAmount(int count) const;
    static std::string FormatDuration(int minutes);

    Engine::Handle<Engine::Text> amountText;
    bool flipX = false;   // if true, shows "5x" instead of "x5"
};

}  // namespace Corvex::Zuzivaz
