#include "game/words/WorldLevelIndex.h"

#include "game/state/StateTest.h"

namespace Corvex {

using WorldLevelIndexTest = StateTest;

TEST_F(WorldLevelIndexTest, IndicesAreOrderedByWorldThenLevel) {
    EXPECT_GT((WorldLevelIndex{1, 0}), (WorldLevelIndex{0, 59}));
    EXPECT_LT((WorldLevelIndex{WorldLevelIndex::endOfContentWorld, 40}), WorldLevelIndex());
}

TEST_F(WorldLevelIndexTest, IndicesAreWrittenAndReadAsText) {
    EXPECT_EQ((WorldLevelIndex{-100, 7}).ToString(), "-100_7");
    EXPECT_EQ(WorldLevelIndex::Parse("-100_7"), (WorldLevelIndex{-100, 7}));
    EXPECT_EQ(TakeLog(), "");

    EXPECT_EQ(WorldLevelIndex::Parse("3_x"), (WorldLevelIndex{3, 0}));
    EXPECT_NE(TakeLog().find("parsed"), std::string::npos);
    EXPECT_EQ(WorldLevelIndex::Parse("3_4_5"), (WorldLevelIndex{3, 4}));
    EXPECT_THROW(WorldLevelIndex::Parse("3"), std::out_of_range);
}

}  // namespace Corvex
