#include "game/board/DrawnLevel.h"
#include "game/board/content/LevelContext.h"
#include "game/events/CalendarTest.h"
#include "game/state/events/PlainEventSettings.h"
#include "game/state/events/SuperBoosterSetting.h"

namespace Corvex::Zuzivaz {

using enum LeaveLevelType;

// Builds boards with the settings of active events.
class BoardHostTest : public CalendarTest {
protected:
    void Begin(EventSetting& setting, std::string_view record) {
        Use(fmt::format("[{}]", record));
        Run(manager->TryActivateEvent(setting));
        ASSERT_TRUE(setting.IsConfigurableActive());
    }
    void Leave(LeaveLevelType type) { GetProgress().HandleLevelQuit(type, LevelContext(), level); }

    std::size_t CountBombedPairs(bool isSpecialTile) {
        GameModel board(level, {});
        return std::get<BombSpecialResult>(board.ExecuteSpecial(SpecialType::Bomb, isSpecialTile)).matchResults.size();
    }

    static LevelData DrawRow() {
        std::string row;
        for (int i = 0; i < 20; ++i) row += "oo..";
        LevelData level = DrawLevel({{row, row}});
        level.tilesDefinition.forceDotsQuartets = true;
        return level;
    }

    LevelData level = DrawRow();
    SuperBoosterSetting& booster = GetProgress().GetEvent<SuperBoosterSetting>();
};

TEST_F(BoardHostTest, SuperBombRemovesMorePairsUntilALevelIsLost) {
    GetConfiguration().consumablesConfiguration.powerUpBomb.blastedPairs = 3;
    Begin(booster, R"({"type": "SuperBoosterEvent", "id": "bomb", "boosterType": "Bomb", "activationVsLevels": [1],
                       "superILB": 7, "superSpecialTile": 9})");
    EXPECT_EQ(CountBombedPairs(false), 3);
    Leave(Win);
    EXPECT_EQ(CountBombedPairs(false), 7);
    EXPECT_EQ(CountBombedPairs(true), 9);
    Leave(Lose);
    EXPECT_EQ(CountBombedPairs(false), 3);
}

TEST_F(BoardHostTest, StormClearsTheConfiguredShareOfTheBoard) {
    Begin(booster, R"({"type": "SuperBoosterEvent", "id": "storm", "boosterType": "Storm", "activationVsLevels": [1],
                       "stormClearPercentage": 0.5, "stormPreserveMatches": 2})");
    GameModel board(level, {.boosters = {BoostTypes::Storm}});
    EXPECT_EQ(std::get<StormSpecialResult>(board.ExecuteSpecial(SpecialType::Storm, false)).matchResults.size(), 5u);
}

TEST_F(BoardHostTest, SuperBoosterIsUsedUpOnlyByALevelThatStarts) {
    Begin(booster, R"({"type": "SuperBoosterEvent", "id": "bomb", "boosterType": "Bomb", "activationVsLevels": [1],
                       "difficulty": [{"wins": 0, "winrate": 0.25, "chance": 1}]})");
    Leave(Win);
    GameModel board(level, {});
    board.ExecuteSpecial(SpecialType::Bomb, false);
    level.IsHard();
    booster.HandleUnfinishedLevel();
    EXPECT_TRUE(booster.GetBoosterActivated()) << "no level was started";

    level.Init(0.5f, {0, 3}, 4);
    EXPECT_FLOAT_EQ(level.DrawTargetWinChance(true, false, false).winChance, 0.75f);
    booster.HandleUnfinishedLevel();
    EXPECT_FALSE(booster.GetBoosterActivated()) << "the level was started, but never ended";
}

TEST_F(BoardHostTest, EventsCanChangeTheDifficultyOfLevels) {
    level.Init(0.5f, {0, 3}, 4);
    Begin(GetProgress().GetEvent<DifficultyParamsSetting>(),
          R"({"type": "DifficultyParamsEvent", "id": "easy", "normalLevelModifier": 0.2, "minimumSeedsPerBucket": 4})");
    EXPECT_FLOAT_EQ(level.DrawTargetWinChance(true, false, false).winChance, 0.7f);
    EXPECT_EQ(SeedIntervals::GetMinSeedsPerBucket(), 4);

    level.levelSeedsAdjustment.AddAdjustment(17, 0.9f);
    EXPECT_FALSE(level.HasLevelSeedsAdjustment());
    Begin(GetProgress().GetEvent<LevelDifficultyABTestSetting>(), R"({"type": "LevelDifficultyABTestEvent", "id": "test"})");
    EXPECT_EQ(level.GetSeedForLevel(true, false, false, false).seed.seed, 17);
}

}  // namespace Corvex::Zuzivaz
