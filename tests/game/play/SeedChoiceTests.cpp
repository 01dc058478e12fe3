#include "game/play/controller/SeedChoice.h"

#include <gtest/gtest.h>

#include "engine/scene/World.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

class SeedChoiceTest : public testing::Test {
protected:
    SeedChoiceTest() {
        for (const int percent : {20, 55, 100})
            level.seedIntervals.Add({.seed = percent, .winChance = percent / 100.0f});
        level.Init(0.5f, {0, 4}, 5);
    }
    ~SeedChoiceTest() override { Engine::World::Reset(); }

    UserProgress& progress = GetPlayer().GetProgress();
    LevelData level;
};

TEST_F(SeedChoiceTest, FirstUsesOfABoosterMakeLevelsEasier) {
    GetConfiguration().boostWinChanceChanges = {
        {.boost = "Bunny", .winChanceGain = 0.2f, .levelCountForMaxGain = 2, .levelCountForDecreasingGain = 4}};
    struct Case {
        int won;
        BoostTypes taken;
        float gain;
    };
    using enum BoostTypes;
    for (const auto& [won, taken, gain] :
         {Case{0, Bunny, 0.2f}, Case{2, Bunny, 0.2f}, Case{3, Bunny, 0.15f}, Case{6, Bunny, 0}, Case{0, Storm, 0}}) {
        progress.SetLevelsWonWithBoost(Bunny, won);
        LevelContext context;
        context.boosts = {taken};
        SeedChoice choice{.seed = {.seed = 20}, .wantedWinChance = 0.9f};
        choice.ConsiderBoostersAndGold(level, context);
        EXPECT_FLOAT_EQ(choice.winChanceChange, gain) << won;
        EXPECT_EQ(choice.seed.seed, gain > 0 ? 100 : 20)
            << "a new seed must be drawn only if the win chance changes";
    }
}

TEST_F(SeedChoiceTest, SeedOfATileSetEventIsUsed) {
    TileSetLevelContext context;
    context.seed = {.seed = 42};
    context.winChance = 0.3f;
    const SeedChoice choice = SeedChoice::Choose(level, context);
    EXPECT_EQ(choice.seed.seed, 42);
    EXPECT_TRUE(choice.retryThresholdReached);
    EXPECT_EQ(choice.zeroBucketDraws, "-1, -1");
}

TEST_F(SeedChoiceTest, TestSeedIsNeverModified) {
    GetConfiguration().boostWinChanceChanges = {{.boost = "Bunny", .winChanceGain = 0.2f, .levelCountForMaxGain = 2}};
    TestLevelContext context;
    context.testSeed = {.seed = 42};
    context.boosts = {BoostTypes::Bunny};
    SeedChoice choice = SeedChoice::Choose(level, context);
    choice.ConsiderBoostersAndGold(level, context);
    EXPECT_EQ(choice.seed.seed, 42);
    EXPECT_FALSE(choice.isModifiable);
}

TEST_F(SeedChoiceTest, EndlessLevelsGetHarderWithTheirDifficultyFactor) {
    EOCLevelContext context;
    const float target = SeedChoice::Choose(level, context).wantedWinChance;
    context.difficultyFactor = 2;
    EXPECT_FLOAT_EQ(SeedChoice::Choose(level, context).wantedWinChance, target / 2);
}

}  // namespace Corvex::Zuzivaz
