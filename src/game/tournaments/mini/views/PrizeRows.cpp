#include "game/tournaments/mini/views/PrizeRows.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"

namespace Corvex {

REGISTER_COMPONENT(PrizeRows)

void PrizeRows::Describe(Engine::Fields& fields) { AUTHORED(fields, itemTemplate, panels); }

void PrizeRows::OnCreate() {
    for (const auto& panel : panels) panelHeights.push_back(panel->GetSize().y);
}

void PrizeRows::Show(const std::string& bundleId) {
    constexpr float columnWidth = 112, rowHeight = 100;
    constexpr int mostRows = 3;
    for (const auto& old : GetComponentsInChildren<RewardItemCreator>(true)) old->GetObject().Destroy();
    const auto bundle = GetConfiguration().GetBundleById(bundleId);
    if (!bundle || bundle->IsEmpty()) return;

    const auto goods = RewardItemCreator::Sort(bundle->goods);
    const int count = static_cast<int>(goods.size()), columns = count == 4 ? 2 : 3;
    const int rows = std::min((count + columns - 1) / columns, mostRows);
    for (int i = 0; i < count; ++i) {
        const int row = std::min(i / columns, rows - 1), first = row * columns;
        const int last = row + 1 < rows ? first + columns - 1 : count - 1;
        RewardItemCreator& item = Engine::SceneObject::Instantiate(itemTemplate, &GetTransform());
        item.CreateReward(goods[i].first, goods[i].second, {.showGlow = true, .alwaysShowAmount = true, .shadowColor = "#FFFFFFFF"});
        item.GetTransform().SetAnchoredPosition({(static_cast<float>(i) - static_cast<float>(first + last) / 2) * columnWidth,
                                                 -rowHeight * static_cast<float>(row)});
    }
    for (std::size_t i = 0; i < panels.size(); ++i) panels[i]->SetHeight(panelHeights[i] + rowHeight * static_cast<float>(rows - 1));
}

}  // namespace Corvex
