#include "game/events/offers/GenericBundleLayout.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/records/Bundle.h"

namespace Corvex::Offers {

REGISTER_COMPONENT(GenericBundleLayout)

namespace {

// Divides an area into cells of the same size, one for each item.
struct Grid {
    int rows, columns;
    Engine::Vector2 cellSize;
    float itemScale;   // less than 1 if the items have to be scaled down to fit into the cells
};

// Divides the area into a given number of rows, with enough columns for all items in it.
Grid MakeGrid(const Engine::Transform& area, int rows) {
    const int columns = (area.GetChildCount() + rows - 1) / rows;   // rounded up
    const Engine::Vector2 cellSize = area.GetSize() / Engine::Vector2(columns, rows);
    const Engine::Vector2 itemSize = area.GetChild(0).GetSize();   // all items have the same size
    return {rows, columns, cellSize, std::min({cellSize.x / itemSize.x, cellSize.y / itemSize.y, 1.0f})};
}

// Chooses the number of rows with which the items in the area can be largest.
Grid ChooseGrid(const Engine::Transform& area) {
    Grid best = MakeGrid(area, /*rows=*/1);
    for (int rows = 2; rows <= area.GetChildCount(); ++rows) {
        const Grid grid = MakeGrid(area, rows);
        if (grid.itemScale > best.itemScale) best = grid;
    }
    return best;
}

// Arranges the items of an area in rows, as large as possible. The rows are centered.
void ArrangeArea(const Engine::Transform& area) {
    const int count = area.GetChildCount();
    if (count == 0) return;
    const Grid grid = ChooseGrid(area);
    constexpr float maxSpacing = 1.3f;   // keeps a few items together in a large area
    const Engine::Vector2 itemSize = area.GetChild(0).GetSize();
    const Engine::Vector2 distance = glm::min(grid.cellSize, itemSize * grid.itemScale * maxSpacing);   // between two items
    for (int i = 0; i < count; ++i) {
        const int row = i / grid.columns, column = i % grid.columns;
        const int itemsInRow = std::min(grid.columns, count - row * grid.columns);   // the last row can have fewer items
        const float columnsFromCenter = column - (itemsInRow - 1) / 2.0f, rowsAboveCenter = (grid.rows - 1) / 2.0f - row;
        Engine::Transform& item = area.GetChild(i);
        item.SetLocalScale(Engine::Vector3(grid.itemScale));
        item.SetAnchoredPosition(distance * Engine::Vector2(columnsFromCenter, rowsAboveCenter));
    }
}

}  // namespace

void GenericBundleLayout::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, layoutType, goldItem, goodItem, ticketItem, goldArea, goodsArea, ticketArea);
}

// Bundles can contain gold, a ticket for the next gate on the map ("special"), and other goods. Each layout has places for some of
// these three kinds. Returns true if the layout fits the bundle. `extraItems` is the number of other things that are shown among
// the goods.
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
