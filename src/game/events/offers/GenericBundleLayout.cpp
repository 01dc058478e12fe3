#include "game/events/offers/GenericBundleLayout.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/records/Bundle.h"

namespace Corvex::Offers {

REGISTER_COMPONENT(GenericBundleLayout)

namespace {

float GetScale(Engine::Vector2 cell, Engine::Vector2 item) { return std::min({cell.x / item.x, cell.y / item.y, 1.0f}); }

void ArrangeArea(const Engine::Transform& area) {
    const int count = area.GetChildCount();
    if (count == 0) return;
    const Engine::Vector2 item = area.GetChild(0).GetSize();
    const auto getCell = [&](int rows) { return area.GetSize() / Engine::Vector2((count + rows - 1) / rows, rows); };
    int rows = 1;
    for (int more = 2; more <= count; ++more) {
        if (GetScale(getCell(more), item) > GetScale(getCell(rows), item)) rows = more;
    }

    const int columns = (count + rows - 1) / rows;
    const float scale = GetScale(getCell(rows), item);
    const Engine::Vector2 cell = glm::min(getCell(rows), item * scale * 1.3f);   // limits the gaps between items
    for (int i = 0; i < count; ++i) {
        const int row = i / columns, inRow = std::min(columns, count - row * columns);
        Engine::Transform& place = area.GetChild(i);
        place.SetLocalScale(Engine::Vector3(scale));
        place.SetAnchoredPosition(cell * Engine::Vector2(i % columns - (inRow - 1) / 2.0f, (rows - 1) / 2.0f - row));
    }
}

}  // namespace

void GenericBundleLayout::Describe(Engine::Fields& fields) {
    AUTHORED(fields, layoutType, goldItem, goodItem, ticketItem, goldArea, goodsArea, ticketArea);
}

bool GenericBundleLayout::IsValid(const Bundle& bundle, int extraGoods, double goldFactor) const {
    const bool hasGold = bundle.GetGoldValue(goldFactor) > 0, hasGate = bundle.grantGateCollectables;
    const int count = bundle.GetNumberOfDifferentGoods() - (bundle[GoodType::Gold] > 0) + extraGoods;
    const bool hasGoods = count > 0;
    switch (layoutType) {
        case GenericBundleLayoutType::OnlyGold: return hasGold && !hasGoods && !hasGate;
        case GenericBundleLayoutType::GoldAndGoods: return hasGold && hasGoods && !hasGate;
        case GenericBundleLayoutType::OnlyGoods: return !hasGold && hasGoods;
        case GenericBundleLayoutType::OnlySpecial: return !hasGold && !hasGoods && hasGate;
        case GenericBundleLayoutType::GoldAndSpecial: return hasGold && !hasGoods && hasGate;
        case GenericBundleLayoutType::GoldGoodsAndSpecial: return hasGold && hasGoods && hasGate;
    }
    return false;
}

void GenericBundleLayout::Arrange() const {
    for (const auto& area : {goldArea, goodsArea, ticketArea}) ArrangeArea(*area);
}

}  // namespace Corvex::Offers
