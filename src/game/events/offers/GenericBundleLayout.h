#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "game/events/offers/GenericBundleItem.h"

namespace Corvex {
struct Bundle;
}

namespace Corvex::Offers {

enum class GenericBundleLayoutType { OnlyGold, GoldAndGoods, OnlyGoods, OnlySpecial, GoldAndSpecial, GoldGoodsAndSpecial };

// Arranges the items of a bundle. The template has an area for each kind: gold, other goods, and tickets. An area is a rectangle
// that is filled with rows of items. They are scaled down if necessary, so the layout works for any number of goods.
class GenericBundleLayout : public Engine::Component {
public:
    // Returns true if the layout has areas for everything in the bundle.
    bool IsValid(const Bundle& bundle, int extraItems) const;

    // Templates for the items. Instantiate each item in the area for its kind, and then call Arrange().
    const Engine::Handle<GenericBundleItem>& GetGoldItem() const { return goldItem; }
    const Engine::Handle<GenericBundleItem>& GetGoodItem() const { return goodItem; }
    const Engine::Handle<GenericBundleItem>& GetTicketItem() const { return ticketItem; }
    Engine::Transform& GetGoldArea() const { return *goldArea; }
    Engine::Transform& GetGoodsArea() const { return *goodsArea; }
    Engine::Transform& GetTicketArea() const { return *ticketArea; }

    void Arrange() const;

    void Describe(Engine::Fields& fields) override;

private:
    GenericBundleLayoutType layoutType = GenericBundleLayoutType::OnlyGold;
    Engine::Handle<GenericBundleItem> goldItem, goodItem, ticketItem;
    Engine::Handle<Engine::Transform> goldArea, goodsArea, ticketArea;
};

using BundleLayouts = std::vector<Engine::Handle<GenericBundleLayout>>;   // a bundle uses the first layout that is valid for it

}  // namespace Corvex::Offers
