#include <gtest/gtest.h>

#include "game/board/DrawnLevel.h"
#include "game/board/sampling/SampleResult.h"
#include "game/board/sampling/Sampler.h"
#include "game/board/sampling/SamplerLogic.h"

using namespace Corvex::Zuzivaz;
using namespace Corvex::Zuzivaz::Sampling;

// Returns the columns of the pair that the logic chooses, the lower column first.
static std::pair<int, int> GetColumns(const SamplerLogic& logic, const GameModel& board) {
    const TileDataTuple pair = *logic.Select(board).pairToTake;
    return std::minmax(pair.item1->GetBounds().position.x, pair.item2->GetBounds().position.x);
}

TEST(SamplerLogic, EachLogicPrefersItsOwnKindOfPair) {
    LevelData level =
        DrawLevel({{"aa..bb..cc..bb..cc..aa..dddd", "aa..bb..cc..bb..cc..aa..dddd"}, {"....ee..ee", "....ee..ee"}});
    const GameModel board(level, {});
    for (int i = 0; i < 10; ++i) {
        const auto useful = GetColumns(NotSoDumbSamplerLogic(), board);   // each of these tiles blocks another tile
        EXPECT_TRUE(useful == std::pair(4, 8) || useful == std::pair(24, 26));
        EXPECT_EQ(GetColumns(NotSoDumbSamplerLogicProximity(), board), std::pair(0, 20));
        EXPECT_EQ(GetColumns(NotSoDumbSamplerLogicHeight(), board), std::pair(4, 8));
        EXPECT_EQ(GetColumns(NotSoDumbSamplerLogicVariant01(), board), std::pair(4, 8));
    }
}

TEST(SamplerLogic, OnlyTheDumbLogicUsesSpecialTiles) {
    LevelData level = DrawLevel({{"BB..aabbaabb", "BB..aabbaabb"}});
    const GameModel board(level, {});
    EXPECT_TRUE(DumbSamplerLogic().Select(board).specialToTake);
    EXPECT_THROW(NotSoDumbSamplerLogic().Select(board), NoMoveError);
    EXPECT_THROW(NotSoDumbSamplerLogicHeight().Select(board), NoMoveError);
}

TEST(Sampler, SamplerCountsWinsAndLosses) {
    const LevelData easy = DrawLevel({{"aa..aa..bb..bb", "aa..aa..bb..bb"}});
    const SampleResult won = Sampler(easy, DumbSamplerLogic(), true).Sample(3, 7);
    EXPECT_EQ(won.winAmount, 7);
    EXPECT_EQ(won.tilesTaken, 28);

    const LevelData stuck = DrawLevel({{"aa..aa..bbccbbcc", "aa..aa..bbccbbcc"}});
    SampleResult lost = Sampler(stuck, DumbSamplerLogic(), true).Sample(3, 4);
    EXPECT_EQ(lost.lostAmount, 4);
    EXPECT_FLOAT_EQ(lost.GetAverageRemovedShareWhenLost(), 2 / 6.0f);
    EXPECT_FALSE(Sampler::IsSampling());

    lost.AddResult({.samplerLogicName = lost.samplerLogicName, .seedNo = 3, .winAmount = 4});
    EXPECT_EQ(lost.GetWinChance(), 0.5f);
    EXPECT_EQ(lost.maxRemovedShareWhenLost, 2 / 6.0f);
}
