#include "game/tutorials/FTUEData.h"

#include <gtest/gtest.h>

namespace Corvex {

class UndoFTUE;
class ClubFTUE;

TEST(FTUEDataTests, LevelOfEachTutorialIsKnown) {
    const FTUEData data;
    const std::string undo = GetFTUEName<UndoFTUE>(), club = GetFTUEName<ClubFTUE>();
    EXPECT_EQ(undo, "UndoFTUE");

    EXPECT_TRUE(data.HasFTUE(undo, {0, 3}));
    EXPECT_FALSE(data.HasFTUE(undo, {0, 4}));
    EXPECT_FALSE(data.HasAnyFTUE({0, 1}));
    EXPECT_FALSE(data.IsAfterLevelOf(undo, {0, 3}));
    EXPECT_TRUE(data.IsAfterLevelOf(undo, {0, 4}));

    EXPECT_TRUE(data.IsAfterLevelOf(club, {0, 0}));   // this tutorial doesn't belong to a level
    EXPECT_EQ(data.GetLevelIndex(club), WorldLevelIndex());

    EXPECT_EQ(data.GetGoodFtueIndex(GoodType::PowerUpDart), (WorldLevelIndex{0, 10}));
    EXPECT_EQ(data.GetGoodFtueIndex(GoodType::Gold), WorldLevelIndex());
}

}  // namespace Corvex
