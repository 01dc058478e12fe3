#include "game/tournaments/mini/views/PrizeRows.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"

namespace Corvex {

REGISTER_COMPONENT(PrizeRows)

namespace {

constexpr float columnWidth = 112, rowHeight = 100;

}  // namespace

void PrizeRows::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, itemTemplate, isGrandPrize, panels); }

void PrizeRows::OnCreate() {
    for (const auto& panel : panels) panelSizes.push_back(panel->GetSize());
}

// Distributes the goods of a prize over several rows. Returns how many goods are in each row. The rows of the grand prize are
// longer than those of other prizes.
std::vector<int> PrizeRows::Split(int count) const {
    if (isGrandPrize) {
        if (count <= 5) return {count};
        return {count / 2, count - count / 2};
    }
    if (count <= 3) return {count};
    if (count == 4) return {2, 2};   // instead of 3 and 1
    if (count <= 6) return {3, count - 3};
    return {3, 3, count - 6};
}

// Shows the goods that a prize contains, in one or more rows.
void PrizeRows::Show(const std::string& bundleId) {
    for (const auto& old : GetComponentsInChildren<RewardItemCreator>(/*withInactive=*/true)) old->GetObject().Destroy();
    const auto bundle = GetConfiguration().GetBundleById(bundleId);
    if (!bundle || bundle->IsEmpty()) return;

    const auto goods = RewardItemCreator::Sort(bundle->goods);
    const std::vector<int> rows = Split(static_cast<int>(goods.size()));   // the number of goods in each row
    auto good = goods.begin();
    for (std::size_t row = 0; row < rows.size(); ++row) {
        const float middleColumn = static_cast<float>(rows[row] - 1) / 2;   // each row is centered
        for (int column = 0; column < rows[row]; ++column) {
            const auto& [type, amount] = *good;
            RewardItemCreator& item = Engine::SceneObject::Instantiate(itemTemplate, &GetTransform());
            item.CreateReward(type, amount, {.showGlow = true, .alwaysShowAmount = true, .shadowColor = "#FFFFFFFF"});
            item.GetTransform().SetAnchoredPosition(
                {(static_cast<float>(column) - middleColumn) * columnWidth, -rowHeight * static_cast<float>(row)});
            ++good;
        }
    }
    ResizePanels(/*rowCount=*/static_cast<int>(rows.size()), /*longestRow=*/std::ranges::max(rows));
}

// Makes the panels behind the goods large enough. They are never smaller than in the template, where they fit a single row.
void PrizeRows::ResizePanels(int rowCount, int longestRow) {
    constexpr float margin = 50;
    const float neededWidth = columnWidth * static_cast<float>(longestRow) + margin;
    const float additionalHeight = rowHeight * static_cast<float>(rowCount - 1);
    for (std::size_t i = 0; i < panels.size(); ++i) {
        const Engine::Vector2 sizeInTemplate = panelSizes[i];
        panels[i]->SetSize({std::max(sizeInTemplate.x, neededWidth), sizeInTemplate.y + additionalHeight});
    }
}

}  // namespace Corvex
