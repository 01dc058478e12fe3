#include "game/events/pass/PopupBattlePassPreview.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupBattlePassPreview)

namespace {

// The layout for up to `maxGoods` goods. `height` is the height of all rows together. If there
// aren't enough rows, the last row gets all remaining goods.
struct Layout {
    int maxGoods;
    int goodsPerRow;
    float height;
};
constexpr Layout layouts[] = {{4, 4, 300}, {6, 3, 500}, {8, 4, 500}, {std::numeric_limits<int>::max(), 4, 700}};

}  // namespace

void PopupBattlePassPreview::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, itemTemplate, brandBox, standardBox, lanes, panel, heightAbove);
}

// In the city pass, players earn gift boxes. Called when the player taps a box that they can't open yet: shows what is in it.
void PopupBattlePassPreview::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<GiftBoxPreviewData>(newData);
    if (!data) return;
    // All boxes look the same, except the "brand" reward, an additional box at the end of the city pass.
    standardBox->SetActive(!data->isBrand);
    brandBox->SetActive(data->isBrand);
    for (const auto& item : createdObjects) item->GetObject().Destroy();
    createdObjects.clear();
    ShowGoods(RewardItemCreator::Sort(data->list));
}

// Shows the goods in rows. The more goods there are, the higher is the panel around them.
void PopupBattlePassPreview::ShowGoods(const std::vector<std::pair<GoodType, int>>& goods) {
    const int count = static_cast<int>(goods.size()), lastRow = static_cast<int>(lanes.size()) - 1;
    // The layouts are sorted by the number of goods that they have room for. The last one fits any number.
    const Layout& layout = *std::ranges::find_if(layouts, [&](const Layout& each) { return count <= each.maxGoods; });
    panel->SetHeight(heightAbove + layout.height);
    for (int row = 0; row <= lastRow; ++row) {
        const bool isUsed = row * layout.goodsPerRow < count;
        lanes[row]->GetObject().SetActive(row == 0 || isUsed);   // the panel is always at least one row high
    }
    for (int i = 0; i < count; ++i) {
        const auto& [type, amount] = goods[i];
        const int row = std::min(i / layout.goodsPerRow, lastRow);
        RewardItemCreator& item = Engine::SceneObject::Instantiate(itemTemplate, lanes[row].Get());
        item.CreateReward(type, amount, {.showGlow = true, .alwaysShowAmount = true, .shadowColor = "#FFFFFFFF"});
        createdObjects.push_back(&item);
    }
}

}  // namespace Corvex::Zuzivaz
