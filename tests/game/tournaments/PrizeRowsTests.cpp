#include "game/tournaments/mini/views/PrizeRows.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/widgets/ScreenTest.h"

namespace Corvex {

// How many goods stand at each height, from above.
TEST_F(ScreenTest, APrizeOfManyGoodsStandsInRowsAndItsPanelGrows) {
    using enum GoodType;
    const GoodType goods[] = {PowerUpBomb, PowerUpHint, PowerUpShuffle, PowerUpUndo, PowerUpDart, BoostBombs, Gold};
    const std::vector<std::vector<int>> rowsOfPrizes = {{1}, {2}, {3}, {2, 2}, {3, 2}, {3, 3}, {3, 3, 1}};
    const auto panel = Show("<object name='Panel' size='400 130'><object name='Goods' anchor='top'>"
                            "<PrizeRows itemTemplate='@RewardItem' panels='..'/></object></object>").Find("Panel");
    const auto rows = panel->GetComponentInChildren<PrizeRows>();
    for (std::size_t count = 1; count <= std::size(goods); ++count) {
        Bundle& prize = GetConfiguration().bundles.emplace_back();
        prize.id = fmt::format("prize{}", count);
        for (std::size_t i = 0; i < count; ++i) prize.goods[goods[i]] = 1;
        GetConfiguration().PrepareData();
        rows->Show(prize.id);
        Frames();
        std::map<float, int, std::greater<>> heights;
        for (const auto& item : rows->GetComponentsInChildren<RewardItemCreator>()) ++heights[item->GetTransform().GetAnchoredPosition().y];
        std::vector<int> found;
        for (const auto& [y, number] : heights) found.push_back(number);
        EXPECT_EQ(found, rowsOfPrizes[count - 1]);
        EXPECT_EQ(panel->GetTransform().GetSize().y, 30 + 100 * static_cast<float>(found.size()));
    }
}

}  // namespace Corvex
