#pragma once

#include "engine/scene/SceneObject.h"

namespace Corvex::Purchasable {

// What stands together in the shop, below one sign. Wide things follow each other; cards share a grid, which begins where the
// first of them comes.
class ShopItemContainerView : public Engine::Component {
public:
    int id = 0;

    Engine::Transform& GetContainer() const { return GetTransform(); }
    Engine::Transform& GetCards();

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::SceneObject> cards;
};

}  // namespace Corvex::Purchasable
