#pragma once

#include "engine/scene/Component.h"

namespace Corvex::Zuzivaz {

// An item in the store. The store needs the sizes of its items for the layout.
class BaseShopItemComponent : public Engine::Component {
public:
    virtual float GetWidth() const { return width; }
    virtual float GetHeight() const { return height; }

    void Describe(Engine::Fields& fields) override;

private:
    float height = 0, width = 0;
};

}  // namespace Corvex::Zuzivaz
