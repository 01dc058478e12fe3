#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "game/events/offers/GenericBundleItem.h"

namespace Corvex {
struct Bundle;
}

namespace Corvex::Offers {

enum class GenericBundleLayoutType { OnlyGold, GoldAndGoods, OnlyGoods, OnlySpecial, GoldAndSpecial, GoldGoodsAndSpecial };

// Where the things in a bundle lie. Each kind has an area, a rectangle of this template, which they fill in rows, as large as
// they fit: so a layout takes any number of goods, and how it looks can be seen in the template.
class GenericBundleLayout : public Engine::Component {
public:
    bool IsValid(const Bundle& bundle, int extraGoods, double goldFactor) const;   // takes all that is in it

    // Copies of these go into their areas.
    const Engine::Handle<GenericBundleItem>& GetGoldItem() const { return goldItem; }
    const Engine::Handle<GenericBundleItem>& GetGoodItem() const { return goodItem; }
    const Engine::Handle<GenericBundleItem>& GetTicketItem() const { return ticketItem; }
    Engine::Transform& GetGoldArea() const { return *goldArea; }
    Engine::Transform& GetGoodsArea() const { return *goodsArea; }
    Engine::Transform& GetTicketArea() const { return *ticketArea; }

    void Arrange() const;   // what lies in the areas

    void Describe(Engine::Fields& fields) override;

private:
    GenericBundleLayoutType layoutType = GenericBundleLayoutType::OnlyGold;
    Engine::Handle<GenericBundleItem> goldItem, goodItem, ticketItem;
    Engine::Handle<Engine::Transform> goldArea, goodsArea, ticketArea;
};

using BundleLayouts = std::vector<Engine::Handle<GenericBundleLayout>>;   // the first that is valid is taken

}  // namespace Corvex::Offers
