#pragma once

#include "engine/scene/SceneObject.h"

namespace Corvex::Purchasable {

// A section of the shop. Wide items are placed one below the other. Smaller items share a grid.
// The first call of ShowGrid() places the grid below all items that the section already has.
class ShopItemContainerView : public Engine::Component {
public:
    int id = 0;

    Engine::Transform& GetContainer() const { return GetTransform(); }
    Engine::Transform& ShowGrid();   // returns the grid
    const Engine::Transform& GetGrid() const { return cards->GetTransform(); }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::SceneObject> cards;
};

}  // namespace Corvex::Purchasable
