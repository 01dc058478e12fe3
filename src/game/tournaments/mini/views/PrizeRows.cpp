#include "game/tournaments/mini/views/PrizeRows.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"

namespace Corvex {

REGISTER_COMPONENT(PrizeRows)

void PrizeRows::Describe(Engine::Fields& fields) { AUTHORED(fields, itemTemplate, isGrandPrize, panels); }

void PrizeRows::OnCreate() {
    for (const auto& panel : panels) panelSizes.push_back(panel->GetSize());
}

// The grand prize has one row, or two if there are more than five goods. All other prizes have up to three rows with three
// goods each. If there are even more goods, the last row gets longer.
std::vector<int> PrizeRows::Split(int count) const {
    if (isGrandPrize) return count > 5 ? std::vector{count / 2, count - count / 2} : std::vector{count};
    if (count <= 3) return {count};
    if (count == 4) return {2, 2};   // instead of 3 and 1
    if (count <= 6) return {3, count - 3};
    return {3, 3, count - 6};
}

// Shows the goods of a bundle in one or more rows, and makes the panels around them large enough.
void PrizeRows::Show(const std::string& bundleId) {
    constexpr float columnWidth = 112, rowHeight = 100, margin = 50;
    for (const auto& old : GetComponentsInChildren<RewardItemCreator>(/*withInactive=*/true)) old->GetObject().Destroy();
    const auto bundle = GetConfiguration().GetBundleById(bundleId);
    if (!bundle || bundle->IsEmpty()) return;

    const auto goods = RewardItemCreator::Sort(bundle->goods);
    const std::vector<int> rows = Split(static_cast<int>(goods.size()));
    auto good = goods.begin();
    for (std::size_t row = 0; row < rows.size(); ++row) {
        for (int i = 0; i < rows[row]; ++i, ++good) {
            const auto& [type, amount] = *good;
            RewardItemCreator& item = Engine::SceneObject::Instantiate(itemTemplate, &GetTransform());
            item.CreateReward(type, amount, {.showGlow = true, .alwaysShowAmount = true, .shadowColor = "#FFFFFFFF"});
            item.GetTransform().SetAnchoredPosition({(static_cast<float>(i) - static_cast<float>(rows[row] - 1) / 2) * columnWidth,
                                                     -rowHeight * static_cast<float>(row)});
        }
    }
    const float width = columnWidth * static_cast<float>(std::ranges::max(rows)) + margin;
    for (std::size_t i = 0; i < panels.size(); ++i) {
        panels[i]->SetSize({std::max(panelSizes[i].x, width), panelSizes[i].y + rowHeight * static_cast<float>(rows.size() - 1)});
    }
}

}  // namespace Corvex
