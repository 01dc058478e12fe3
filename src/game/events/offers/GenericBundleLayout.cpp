#include "game/events/offers/GenericBundleLayout.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/records/Bundle.h"

namespace Corvex::Offers {

REGISTER_COMPONENT(GenericBundleLayout)

namespace {

// Returns how much an item has to be scaled down to fit into the cell.
float GetScale(Engine::Vector2 cell, Engine::Vector2 item) { return std::min({cell.x / item.x, cell.y / item.y, 1.0f}); }

// Arranges the items of an area in centered rows. Chooses the number of rows with which the items can be largest.
void ArrangeArea(const Engine::Transform& area) {
    const int count = area.GetChildCount();
    if (count == 0) return;
    const Engine::Vector2 itemSize = area.GetChild(0).GetSize();
    const auto getColumns = [&](int rows) { return (count + rows - 1) / rows; };   // rounded up
    const auto getCellSize = [&](int rows) { return area.GetSize() / Engine::Vector2(getColumns(rows), rows); };
    int rows = 1;
    for (int moreRows = 2; moreRows <= count; ++moreRows) {
        if (GetScale(getCellSize(moreRows), itemSize) > GetScale(getCellSize(rows), itemSize)) rows = moreRows;
    }

    const int columns = getColumns(rows);
    const float scale = GetScale(getCellSize(rows), itemSize);
    constexpr float maxSpacing = 1.3f;   // limits the gaps between items
    const Engine::Vector2 cellSize = glm::min(getCellSize(rows), itemSize * scale * maxSpacing);
    for (int i = 0; i < count; ++i) {
        const int row = i / columns, column = i % columns;
        const int itemsInRow = std::min(columns, count - row * columns);   // the last row can have fewer items
        Engine::Transform& item = area.GetChild(i);
        item.SetLocalScale(Engine::Vector3(scale));
        item.SetAnchoredPosition(cellSize * Engine::Vector2(column - (itemsInRow - 1) / 2.0f, (rows - 1) / 2.0f - row));
    }
}

}  // namespace

void GenericBundleLayout::Describe(Engine::Fields& fields) {
    AUTHORED(fields, layoutType, goldItem, goodItem, ticketItem, goldArea, goodsArea, ticketArea);
}

// Each layout has areas for certain kinds of goods. Returns true if these are the kinds in the bundle. "Special" means the ticket
// to the next gate on the map. `extraItems` are shown among the goods, for example the key for the next step of a ladder offer.
bool GenericBundleLayout::IsValid(const Bundle& bundle, int extraItems) const {
    const bool hasGold = bundle[GoodType::Gold] > 0, hasTicket = bundle.grantGateCollectables;
    const int goodsWithoutGold = bundle.GetNumberOfDifferentGoods() - (hasGold ? 1 : 0);
    const bool hasGoods = goodsWithoutGold + extraItems > 0;
    switch (layoutType) {
        case GenericBundleLayoutType::OnlyGold: return hasGold && !hasGoods && !hasTicket;
        case GenericBundleLayoutType::GoldAndGoods: return hasGold && hasGoods && !hasTicket;
        case GenericBundleLayoutType::OnlyGoods: return !hasGold && hasGoods;   // shows a ticket among the goods
        case GenericBundleLayoutType::OnlySpecial: return !hasGold && !hasGoods && hasTicket;
        case GenericBundleLayoutType::GoldAndSpecial: return hasGold && !hasGoods && hasTicket;
        case GenericBundleLayoutType::GoldGoodsAndSpecial: return hasGold && hasGoods && hasTicket;
    }
    return false;
}

void GenericBundleLayout::Arrange() const {
    for (const auto& area : {goldArea, goodsArea, ticketArea}) ArrangeArea(*area);
}

}  // namespace Corvex::Offers
