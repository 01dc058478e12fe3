#include "game/tournaments/mini/views/PrizeRows.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/popups/PopupTest.h"
#include "game/tournaments/mini/popups/MiniTournamentPopups.h"

namespace Corvex {

using Popup::PopupTest;

// Compares the number of goods in each row, from top to bottom.
TEST_F(ScreenTest, PrizesAreArrangedInRowsAndTheirPanelGrows) {
    using enum GoodType;
    const GoodType goods[] = {PowerUpBomb, PowerUpHint, PowerUpShuffle, PowerUpUndo, PowerUpDart, BoostBombs, Gold};
    const struct {
        const char* isGrandPrize;
        std::vector<std::vector<int>> rows;   // goods in each row, for prizes with one good, two goods, and so on
        float widest;
    } prizes[] = {
        {"false", {{1}, {2}, {3}, {2, 2}, {3, 2}, {3, 3}, {3, 3, 1}}, 400},
        {"true", {{1}, {2}, {3}, {4}, {5}, {3, 3}, {3, 4}}, 610},
    };
    for (std::size_t count = 1; count <= std::size(goods); ++count) {
        Bundle& prize = GetConfiguration().bundles.emplace_back();
        prize.id = fmt::format("prize{}", count);
        for (std::size_t i = 0; i < count; ++i) prize.goods[goods[i]] = 1;
    }
    GetConfiguration().PrepareData();
    for (const auto& [isGrandPrize, rowsOfPrizes, widest] : prizes) {
        const std::string scene =
            fmt::format("<object name='Panel' size='400 130'><object name='Goods' anchor='top'>"
                        "<PrizeRows itemTemplate='@RewardItem' isGrandPrize='{}' panels='..'/></object></object>", isGrandPrize);
        const auto panel = Show(scene).Find("Panel");
        const auto rows = panel->GetComponentInChildren<PrizeRows>();
        float width = 0;
        for (std::size_t count = 1; count <= std::size(goods); ++count) {
            rows->Show(fmt::format("prize{}", count));
            Frames();
            std::map<float, int, std::greater<>> heights;
            for (const auto& item : rows->GetComponentsInChildren<RewardItemCreator>()) {
                ++heights[item->GetTransform().GetAnchoredPosition().y];
            }
            std::vector<int> found;
            for (const auto& [y, number] : heights) found.push_back(number);
            EXPECT_EQ(found, rowsOfPrizes[count - 1]);
            EXPECT_EQ(panel->GetTransform().GetSize().y, 30 + 100 * static_cast<float>(found.size()));
            width = std::max(width, panel->GetTransform().GetSize().x);
        }
        EXPECT_EQ(width, widest);
    }
}

// After the first lost race, the player gets a consolation prize. After the second one, they get nothing.
TEST_F(PopupTest, PrizeOfALostRaceIsNotShownAgainAfterTheNext) {
    for (const bool hasPrize : {true, false}) {
        Zuzivaz::MiniTournamentEndPUData data;
        if (hasPrize) data.rewardId = "regattaConsolation";
        manager.ShowPopup<Zuzivaz::MiniTournamentLostPU>(Popup::OpenFlags::None, data);
        Wait(1);
        EXPECT_EQ(Play::IsShown("MiniTournamentLostPU/Panel/Goods/RewardItem"), hasPrize);
        manager.ClosePopup();
        Wait(1);
    }
}

}  // namespace Corvex
