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
    AUTHORED(fields, itemTemplate, brandBox, standardBox, lanes, panel, heightAbove);
}

// Shows the goods in a gift box that the player can't open yet, in rows. The panel is as high as the rows need.
void PopupBattlePassPreview::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<GiftBoxPreviewData>(newData);
    if (!data) return;
    // The last stage of the city pass has an additional gift box, the brand reward, with its own picture.
    standardBox->SetActive(!data->isBrand);
    brandBox->SetActive(data->isBrand);
    for (const auto& item : createdObjects) item->GetObject().Destroy();
    createdObjects.clear();

    const auto goods = RewardItemCreator::Sort(data->list);
    const int count = static_cast<int>(goods.size()), lastRow = static_cast<int>(lanes.size()) - 1;
    // The last layout fits any number of goods.
    const Layout& layout = *std::ranges::find_if(layouts, [&](const Layout& each) { return count <= each.maxGoods; });
    panel->SetHeight(heightAbove + layout.height);
    for (int row = 0; row <= lastRow; ++row) {
        lanes[row]->GetObject().SetActive(row == 0 || row * layout.goodsPerRow < count);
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
