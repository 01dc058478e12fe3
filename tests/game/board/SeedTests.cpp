#include <gtest/gtest.h>

#include <functional>
#include <limits>
#include <set>

#include "engine/core/Log.h"
#include "game/board/TestHost.h"
#include "game/board/content/AllLevelsData.h"

using Corvex::WorldLevelIndex;
using namespace Corvex::Zuzivaz;

// Makes a seed for each win chance, numbered from 1.
static SeedIntervals MakeSeeds(const std::vector<float>& winChances) {
    SeedIntervals intervals;
    int number = 0;
    for (const float winChance : winChances) intervals.Add({.seed = ++number, .winChance = winChance});
    return intervals;
}

TEST(SeedIntervals, IntervalsIncludeTheirUpperBound) {
    const std::pair<float, std::size_t> cases[] = {{0, 0},     {-0.2f, 0},    {0.05f, 1}, {0.0500001f, 2},
                                                   {0.45f, 9}, {0.9995f, 15}, {1, 15},    {7, 15}};
    for (const auto& [chance, index] : cases) EXPECT_EQ(SeedIntervals::GetIntervalIndexForWinChance(chance), index);
}

TEST(SeedIntervals, NearestIntervalWithSeedsIsChosen) {
    const struct {
        std::vector<float> stored;
        float wanted;
        int index;
    } cases[] = {
        {{0.22f, 0.32f}, 0.3f, 7},                             // interval 6 is empty, and 7 is nearer than 5
        {{0.22f, 0.32f}, 0.275f, 5}, {{0, 0.08f}, 0.03f, 2},   // seeds that were never won are only chosen for a chance of 0
        {{0, 0.08f}, 0, 0},          {{1}, 0, 15},           {{0}, 0.5f, -1}, {{}, 0, -1},
    };
    for (const auto& [stored, wanted, index] : cases) {
        EXPECT_EQ(MakeSeeds(stored).GetFilledIntervalIndexForWinChance(wanted), index) << wanted;
    }
    Engine::Log::SetPrinting(false);
    EXPECT_EQ(MakeSeeds({}).GetRandomSeedForWinChance(0), Seed());
}

TEST(SeedIntervals, ChoiceOfSeedsFollowsTheConfiguration) {
    TestHost host;
    host.difficultyParams.emplace().minimumSeedsPerBucket = 2;
    SeedIntervals intervals = MakeSeeds({0.5f, 0.9f, 0.9f});
    EXPECT_EQ(intervals.GetRandomSeedForWinChance(0.5f).winChance, 0.9f);

    host.usesBlacklist = true;
    auto& seeds = intervals.intervals[13].seeds;
    seeds[0].isBlacklisted = true;
    for (int i = 0; i < 10; ++i) EXPECT_EQ(intervals.GetRandomSeedForWinChance(0.9f).seed, 3);
    seeds[1].isBlacklisted = true;
    EXPECT_NE(intervals.GetRandomSeedForWinChance(0.9f), Seed());
}

TEST(LevelDifficulty, TargetWinChanceDependsOnTheLevelAndConfiguration) {
    TestHost host;
    LevelData level;
    level.absoluteLevelNumber = 12;
    level.curveValue = 0.4f;
    level.normalLevelDifficultyModifier = 0.1f;
    const auto getTarget = [&](bool retryThresholdReached) {
        const TargetWinChance target = level.DrawTargetWinChance(retryThresholdReached, false, true);
        return std::pair(target.winChance, target.source);
    };
    EXPECT_EQ(getTarget(false), std::pair(0.5f, std::string("unifiedCurve + normal level modifier")));

    level.isHard = true;
    EXPECT_EQ(getTarget(false), std::pair(0.f, std::string("HardAndNotReachedThreshold")));
    EXPECT_EQ(getTarget(true), std::pair(0.4f, std::string("unifiedCurve")));

    auto& tuning = host.configuration.difficultyTuning.emplace_back().difficultyForLevel;
    tuning.push_back({.level = 12, .difficultyTarget = 0.004f, .isHard = false});
    host.difficultyParams.emplace();
    EXPECT_FALSE(level.IsHard());
    EXPECT_EQ(getTarget(false).first, 0.01f);
    tuning[0].zeroBucketProb = 1.1f;
    EXPECT_EQ(getTarget(false), std::pair(0.f, std::string("zeroBucketDrawn")));
}

TEST(LevelDifficulty, ExperimentUsesItsOwnSeeds) {
    TestHost host;
    LevelData level;
    level.seedIntervals = MakeSeeds({0.5f, 0.9f});
    level.levelSeedsAdjustment.AddAdjustment(2, 0.1f);
    level.levelSeedsAdjustment.AddAdjustment(2, 0.3f);
    level.curveValue = 0.5f;
    EXPECT_EQ(level.GetSeedForLevel(false, false, true, true).seed.seed, 1);
    host.isInLevelDifficultyExperiment = true;
    const LevelSeed chosen = level.GetSeedForLevel(false, false, true, true);
    EXPECT_EQ(chosen.seed.seed, 2);
    EXPECT_EQ(chosen.seed.winChance, 0.3f);
    EXPECT_EQ(chosen.source, "None");
    EXPECT_EQ(chosen.zeroBucketDraws, "1,0");
}

// Makes a catalogue of levels with a win chance of 50 %.
static AllLevelsData MakeCatalogue(int size) {
    AllLevelsData catalogue;
    for (int i = 0; i < size; ++i) {
        std::vector<int> counts(16);
        counts[SeedIntervals::GetIntervalIndexForWinChance(0.5f)] = 1;
        catalogue.levels.push_back({.index = {1, i}, .intervalSeedCounts = counts});
    }
    return catalogue;
}

TEST(AllLevelsData, RandomLevelHasNoUnknownFeatures) {
    TestHost host;
    AllLevelsData catalogue = MakeCatalogue(40);
    for (int i = 30; i < 40; ++i) {
        if (i != 33)
            catalogue.levels[i].features = i % 2 ? LevelData::FeatureFlags::Time : LevelData::FeatureFlags::Teddy;
    }
    for (int i = 0; i < 10; ++i) EXPECT_EQ(catalogue.FetchRandomLevel(0.5f), (WorldLevelIndex{1, 33}));
    // Random levels usually skip the start of the catalogue. This catalogue is too short for that.
    EXPECT_EQ(MakeCatalogue(1).FetchRandomLevel(0.5f), (WorldLevelIndex{1, 0}));

    Engine::Log::SetPrinting(false);
    EXPECT_EQ(catalogue.FetchRandomLevel(0.7f), (WorldLevelIndex{1, 33}));   // no level is so easy, so a harder level is chosen
    EXPECT_GE(catalogue.FetchRandomLevel(0.3f).levelIndex, 30);              // no level fits, so any level may be chosen
}

TEST(AllLevelsData, EndlessLevelsAreTheSameForAllPlayers) {
    TestHost host;
    const AllLevelsData catalogue = MakeCatalogue(100);
    std::set<WorldLevelIndex> levels;
    for (int stage = 0; stage < 10; ++stage) {
        host.endOfContentLevel = stage;
        levels.insert(catalogue.FetchRandomEOCLevel());
        EXPECT_EQ(catalogue.FetchRandomEOCLevel(), catalogue.FetchRandomEOCLevel());
    }
    EXPECT_GT(levels.size(), 5);
}

// A city may be withdrawn, postponed or shortened at any time.
TEST(AllLevelsData, EndlessLevelsOnlyComeFromAvailableCities) {
    using City = Corvex::ContentContainer::City;
    AllLevelsData catalogue;
    std::vector<City> cities(3);
    for (int id = 0; id < 3; ++id) {
        cities[id].cityId = id;
        cities[id].levelCount = 60;
        for (int i = 0; i < 60; ++i) catalogue.levels.push_back({.index = {id, i}});
    }
    const std::function<void(City&)> changes[] = {
        [](City& city) { city.cityId = 7; },   // the city was withdrawn
        [](City& city) { city.releaseTimestamp = std::numeric_limits<std::int64_t>::max(); },
        [](City& city) { city.levelCount = 20; },
    };
    for (int id = 0; id < 3; ++id) {
        for (const auto& change : changes) {
            TestHost host;
            host.configuration.contentContainer.emplace().cities = cities;
            change(host.configuration.contentContainer->cities[id]);
            for (; host.endOfContentLevel < 60; ++host.endOfContentLevel) {
                const WorldLevelIndex level = catalogue.FetchRandomEOCLevel();
                const City* city = host.configuration.GetCity(level.worldIndex);
                EXPECT_TRUE(city && level.levelIndex < city->levelCount) << level.ToString();
            }
        }
    }
}
