#include "game/events/pass/PopupBattlePassPreview.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupBattlePassPreview)

namespace {

// The layout for up to `maxGoods` goods. `height` is the height of all rows together. If there
// aren't enough rows, the last row gets all remaining goods.
struct Arrangement {
    int maxGoods;
    int goodsPerRow;
    float height;
};
constexpr Arrangement arrangements[] = {{4, 4, 300}, {6, 3, 500}, {8, 4, 500}, {std::numeric_limits<int>::max(), 4, 700}};

}  // namespace

void PopupBattlePassPreview::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, itemTemplate, brandBox, standardBox, lanes, panel, heightAbove);
}

void PopupBattlePassPreview::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<GiftBoxPreviewData>(newData);
    if (!data) return;
    standardBox->SetActive(!data->isBrand);
    brandBox->SetActive(data->isBrand);
    for (const auto& item : createdObjects) item->GetObject().Destroy();
    createdObjects.clear();

    const auto goods = RewardItemCreator::Sort(data->list);
    const int count = static_cast<int>(goods.size()), lastLane = static_cast<int>(lanes.size()) - 1;
    const Arrangement& arrangement =
        *std::ranges::find_if(arrangements, [&](const Arrangement& each) { return count <= each.maxGoods; });
    panel->SetHeight(heightAbove + arrangement.height);
    for (int lane = 0; lane <= lastLane; ++lane) {
        lanes[lane]->GetObject().SetActive(lane == 0 || lane * arrangement.goodsPerRow < count);
    }
    for (int i = 0; i < count; ++i) {
        const int lane = std::min(i / arrangement.goodsPerRow, lastLane);
        createdObjects.push_back(&Engine::SceneObject::Instantiate(itemTemplate, lanes[lane].Get()));
        createdObjects.back()->CreateReward(goods[i].first, goods[i].second,
                                            {.showGlow = true, .alwaysShowAmount = true, .shadowColor = "#FFFFFFFF"});
    }
}

}  // namespace Corvex::Zuzivaz
