#include "game/state/trees/UserProgress.h"

#include <gmock/gmock.h>

#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/state/PlayerTest.h"
#include "game/state/liveops/EventSetting.h"
#include "game/words/BoostTypes.h"
#include "game/words/TileTypes.h"

namespace Corvex {
namespace {

using testing::ElementsAre;

class UserProgressTest : public PlayerTest {
protected:
    // Wins a level, and returns what that unlocked.
    ProgressStruct Win(int world, int level) {
        GetLevel(world, level).Won(100, 2, 1, false);
        return GetProgress().UnlockNextLevelOrWorldByLevelWon(world, level);
    }
};

}  // namespace

TEST_F(UserProgressTest, SaveFormatKeepsItsNames) {
    UserProgress& progress = GetProgress();
    EXPECT_EQ(progress.GetJsonData().dump(), R"({"tileSets":{}})");
    EXPECT_THAT(progress.GetOwnedTileSets(), ElementsAre("0"));

    progress.AddLevelsWonWithBoost(Zuzivaz::BoostTypes::ScoreMultiplier, 2);
    progress.SetTileSetEventsSecondsLeft(5);
    progress.SetMayShareData(false);
    progress.SetPreviousEOCsBlueStars(9);
    GetLevel(0, 1).SetLoses(3);   // losses are only saved once the level is won
    EXPECT_EQ(progress.GetJsonData().dump(),
              R"({"worlds":{"0":{"levels":{"_pE":1}},"_pE":0},"tileSets":{},"levelsWonWithCombo":2,"ccpaopt":false})");
    EXPECT_TRUE(progress.GetJsonDataLocally().contains("nextTileSetEventsAt"));
    EXPECT_EQ(progress.GetTileSet(0).GetStringIdentifier(), "tileSets.");
    EXPECT_EQ(progress.GetTileSet(3).GetStringIdentifier(), "tileSets.3");
    EXPECT_EQ(progress.GetEOCWorld().GetLevels()[0].GetStringIdentifier(), "eocWorld.level.0");
}

TEST_F(UserProgressTest, FailingEventDoesNotAffectOtherEvents) {
    struct Event : EventSetting {
        Event(UserProgress& progress, std::function<void()> hear) : EventSetting(progress, "test", {}), hear(std::move(hear)) {}
        void HandleLevelStart(const Zuzivaz::LevelContext&, const Zuzivaz::LevelData&) override { hear(); }
        std::function<void()> hear;
    };
    int heard = 0;
    auto& events = const_cast<std::vector<std::unique_ptr<EventSetting>>&>(GetProgress().GetEvents());
    events.push_back(std::make_unique<Event>(GetProgress(), [] { throw std::runtime_error("no such reward"); }));
    events.push_back(std::make_unique<Event>(GetProgress(), [&] { ++heard; }));
    GetProgress().HandleLevelStart({}, {});
    EXPECT_EQ(heard, 1);
}

// GetCollectables() must not throw, because the player couldn't leave a won level then.
TEST_F(UserProgressTest, IncompleteGatesInTheConfigurationDoNotBreakSouvenirs) {
    const struct {
        const char* gates;
        int world;
        std::size_t max;
    } cases[] = {
        {R"([{"levelNumber": 20, "usedCollectablesAmount": 3, "requiredAmountPerCollectable": 2}])", 1, 1},
        {R"([{"levelNumber": 20, "usedCollectablesAmount": 1, "requiredAmountPerCollectable": 2, "hitList": [1]}])", 0, 1},
        {"[]", 0, 0},
        {"[]", 1, 0},
    };
    for (auto& [gates, world, max] : cases) {
        const auto city = Engine::FromJson<ContentContainer::City>({{"levelCount", 20}, {"gates", Engine::Json::parse(gates)}});
        CollectionSetting& collection = GetProgress().GetWorld(world).GetCollection();
        for (int level = 0; level < 5; ++level) {
            EXPECT_LE(collection.ChooseSouvenirs(city, world, level, 0, {.newLevelUnlocked = true}).size(), max) << gates;
        }
    }
}

TEST_F(UserProgressTest, WinsUnlockLevelsGatesAndCities) {
    UserProgress& progress = GetProgress();
    EXPECT_TRUE(GetLevel(0, 0).GetUnlocked());
    EXPECT_FALSE(GetLevel(0, 1).GetUnlocked());
    EXPECT_TRUE(Win(0, 0).newLevelUnlocked);
    EXPECT_FALSE(Win(0, 0).HasLevelProgress());
    EXPECT_EQ(progress.GetMax(), (WorldLevelIndex{0, 1}));

    for (int level = 1; level < 19; ++level) Win(0, level);
    const ProgressStruct atGate = Win(0, 19);
    EXPECT_TRUE(atGate.closedGateReached && !atGate.HasLevelProgress());
    EXPECT_TRUE(progress.IsClosedGateReached());
    EXPECT_FALSE(progress.IsFinalGateReached());
    EXPECT_EQ(progress.GetWorld(0).GetReachedGate(), 0);
    EXPECT_FALSE(GetLevel(0, 20).GetUnlocked());
    EXPECT_TRUE(progress.GetWorld(0).GetCollection().SetGateClaimed(0).newLevelUnlocked);
    EXPECT_TRUE(GetLevel(0, 20).GetUnlocked());

    for (int level = 20; level < 60; ++level) {
        Win(0, level);
        if (level == 39) progress.GetWorld(0).GetCollection().SetGateClaimed(1);
    }
    EXPECT_TRUE(progress.IsFinalGateReached());
    EXPECT_FALSE(progress.GetWorld(1).GetUnlocked());
    EXPECT_TRUE(progress.GetWorld(0).GetCollection().SetGateClaimed(2).newWorldUnlocked);
    EXPECT_TRUE(progress.GetWorld(1).GetUnlocked());
    EXPECT_EQ(progress.GetMax(), (WorldLevelIndex{1, 0}));
    EXPECT_EQ(&progress.GetCurrentWorld(), &progress.GetWorld(1));

    // The second city has only one gate, which leads to the next city.
    for (int level = 0; level < 20; ++level) Win(1, level);
    progress.GetWorld(1).GetCollection().SetGateClaimed(0);
    EXPECT_TRUE(progress.GetWorld(1).GetCollection().GetNextWorldClaimed());
    EXPECT_EQ(progress.GetMax(), (WorldLevelIndex{2, 0}));

    // After the last city, there is nothing more to unlock.
    for (int level = 0; level < 20; ++level) Win(2, level);
    progress.GetWorld(2).GetCollection().SetGateClaimed(0);
    EXPECT_FALSE(progress.IsClosedGateReached());
    EXPECT_EQ(&progress.GetCurrentWorld(), &progress.GetEOCWorld());
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(UserProgressTest, WinsCountForTournaments) {
    for (auto [type, id] : {std::pair(TournamentTypes::UserBlueStar, 7), {TournamentTypes::UserFirstWins, 8},
                            {TournamentTypes::UserEOC, 9}}) {
        BeginTournament(type, id);
    }
    const auto getScore = [](LevelSetting& level, TournamentTypes type) {
        return level.GetTournamentScore(type).GetScore();
    };

    LevelSetting& level = GetLevel(0, 0);
    level.SetLoses(2);
    level.Won(100, 1, 5, false);
    level.Won(50, 3, 5, false);
    level.Won(200, 2, 5, true);
    EXPECT_EQ(level.GetMaxScore(), 100);
    EXPECT_EQ(level.GetStarCount(), 3);
    EXPECT_EQ(level.GetWinCount(), 2);
    EXPECT_EQ(getScore(level, TournamentTypes::UserBlueStar), 3);
    EXPECT_EQ(getScore(level, TournamentTypes::UserFirstWins), 3);
    EXPECT_EQ(getScore(level, TournamentTypes::UserEOC), 0);

    LevelSetting& last = GetLevel(WorldLevelIndex::endOfContentWorld, 0);
    last.Won(100, 3, 5, false);
    EXPECT_EQ(getScore(last, TournamentTypes::UserEOC), 6);

    GetLevel(0, 1).Won(100, 1, 6, false);
    UserProgress& progress = GetProgress();
    EXPECT_EQ(progress.GetTournamentScore(TournamentTypes::UserBlueStar, 7), 3 + 1 + 3);
    EXPECT_EQ(progress.GetTournamentScore(TournamentTypes::UserFirstWins, 8), 2 + 10 + 10);
    GetLevel(0, 2).Won(100, 1, 7, false);
    EXPECT_EQ(progress.GetTournamentScore(TournamentTypes::UserBlueStar, 7, true), 7);
    EXPECT_EQ(progress.GetTournamentScore(TournamentTypes::UserBlueStar, 7), 8);

    BeginTournament(TournamentTypes::UserBlueStar, 10);
    level.Won(100, 1, 5, false);
    EXPECT_EQ(getScore(level, TournamentTypes::UserBlueStar), 1);
}

TEST_F(UserProgressTest, SingleStarOfOldVersionsBecomesThreeStars) {
    LevelSetting& level = GetLevel(0, 0);
    level.SetFromJsonDataLocally({{"maxscore", 5}, {"starred", true}});
    EXPECT_EQ(level.GetStarCount(), 3);
    EXPECT_EQ(level.GetJsonDataLocally().dump(), R"({"maxscore":5,"starCount":3,"_pE":true})");
}

TEST_F(UserProgressTest, LevelsGiveAsManySouvenirsAsTheHitListSays) {
    const auto& city = *GetConfiguration().GetCity(1);
    Engine::Json saved = Engine::Json::object();
    int given = 0;
    for (const std::size_t count : {1, 2, 1, 2}) {
        UserProgress progress;   // the game starts again after each win
        progress.SetFromJsonDataLocally(saved);
        CollectionSetting& collection = progress.GetWorld(1).GetCollection();
        const auto found = collection.ChooseSouvenirs(city, 1, 0, 0, {});
        EXPECT_EQ(found.size(), count);
        for (const int index : found) collection.IncreaseCollectableAmount(index, 1, city);
        given += static_cast<int>(found.size());
        EXPECT_EQ(collection.GetTotalCollactableCount(), given);
        saved = progress.GetJsonDataLocally();
    }
    GetProgress().SetFromJsonDataLocally(saved);
    CollectionSetting& collection = GetProgress().GetWorld(1).GetCollection();
    EXPECT_TRUE(collection.ChooseSouvenirs(city, 1, 0, 0, {}).empty());   // all were found: three souvenirs, two copies each
    EXPECT_TRUE(collection.GateClaimable(city, 0));
    collection.ClaimCollectable(0, city);
    EXPECT_EQ(collection.GetTotalCollactableCount(), 6);
}

TEST_F(UserProgressTest, RepairMakesLevelsMatchTheHighestLevel) {
    UserProgress& progress = GetProgress();
    EXPECT_FALSE(progress.Repair().WasRepaired());
    progress.SetMaxWorld(1);
    progress.SetMaxLevel(5);
    GetLevel(1, 9).SetMaxScore(3);
    const ProgressRepairData data = progress.Repair();
    EXPECT_EQ(data.gatesRepaired, 3);
    EXPECT_EQ(data.collectablesRepaired, 9);
    EXPECT_EQ(data.maxScoresRepaired, 65);
    EXPECT_EQ(data.levelAfterMaxProgressRepaired, 1);
    EXPECT_EQ(data.worldsRepaired, "[0,1]");
    EXPECT_EQ(data.progressAfter->goldenStars, 65 * 3);
    EXPECT_EQ(GetLevel(1, 4).GetMaxScore(), 1000);
    EXPECT_EQ(GetLevel(1, 5).GetMaxScore(), -1);
    EXPECT_EQ(GetLevel(1, 9).GetMaxScore(), -1);
    EXPECT_FALSE(progress.Repair().WasRepaired());

    progress.SetMaxEngagedLevel(62);
    progress.SetMaxEngagedLevel(3);
    for (const int broken : {-1, 1000}) {
        progress.SetMaxLevel(broken);
        EXPECT_TRUE(progress.Repair().maxProgressRepaired) << broken;
        EXPECT_EQ(progress.GetMax(), (WorldLevelIndex{1, 1})) << broken;
    }
}

// The backend's copy of a saved game may contain levels and cities that don't exist.
TEST_F(UserProgressTest, InvalidLevelNumbersDoNotChangeTheProgress) {
    constexpr int max = std::numeric_limits<int>::max();
    for (const char* key : {"maxWorld", "maxLevel", "maxEngagedWorld", "maxEngagedIndex"}) {
        for (const int number : {max, 1000, -1, -max}) {
            UserProgress& progress = GetProgress();
            Engine::Json copy = {{"maxWorld", 1}, {"maxLevel", 1}, {"maxEngagedLevel", 62},
                                 {"maxEngagedWorld", 1}, {"maxEngagedIndex", 1}};
            copy[key] = number;
            progress.SetFromJsonData(copy);
            progress.Repair();
            EXPECT_EQ(progress.GetMax(), (WorldLevelIndex{1, 1})) << key << ' ' << number;
        }
    }
}

// In the debug menu, testers can give themselves all stars up to a level. This raises the highest started level, but not the
// progress.
TEST_F(UserProgressTest, RepairMovesProgressUpToTheHighestStartedLevel) {
    GetProgress().SetMaxLevel(10);
    GetProgress().SetMaxEngagedLevel(62);
    GetProgress().Repair();
    EXPECT_EQ(GetProgress().GetMax(), (WorldLevelIndex{1, 1}));
}

// Older versions saved the number of the highest level, but not its city.
TEST_F(UserProgressTest, ReplayingAnEarlyLevelAfterAnUpdateKeepsTheProgress) {
    UserProgress& progress = GetProgress();
    progress.SetFromJsonData(Engine::Json::parse(R"({"maxEngagedLevel": 62})"));
    progress.SetMaxEngagedLevel(3, {0, 2});
    EXPECT_EQ(progress.GetFurthestStarted(), (WorldLevelIndex{1, 1}));
}

// If a city gets shorter or is removed, levels get different numbers. The player must stay in the same city and level.
TEST_F(UserProgressTest, ChangesOfEarlierCitiesDoNotMoveThePlayer) {
    UserProgress& progress = GetProgress();
    ContentContainer& content = *GetConfiguration().contentContainer;
    progress.SetMaxWorld(1);
    progress.SetMaxLevel(12);
    progress.SetMaxEngagedLevel(73);
    progress.Repair();
    const auto cities = content.cities;
    const auto expectAt = [&](WorldLevelIndex place, const char* when) {
        content.ClearCachedRunningCities();
        progress.Repair();
        EXPECT_EQ(progress.GetMax(), place) << when;
        EXPECT_EQ(GetLevel(1, 12).GetMaxScore(), -1) << when;
    };
    content.cities[0].levelCount = 20;
    expectAt({1, 12}, "an earlier city is shorter");
    content.cities[0].levelCount = 0;
    expectAt({1, 12}, "the earlier city has no levels");
    content.cities.erase(content.cities.begin());
    expectAt({1, 12}, "the earlier city is removed");
    EXPECT_EQ(progress.GetCurrentWorld().GetWorldId(), 1);
    content.cities = cities;
    expectAt({1, 12}, "all cities are back");

    progress.SetMaxLevel(3);
    expectAt({1, 12}, "the player has been further");
}

// The levels of all cities are numbered together. If the player's next level is removed, they go on at the one that has its number
// now, and stay there when the removed levels are back. After the last city, they can play in the Lantern Festival.
TEST_F(UserProgressTest, PlayerGoesOnInALaterCityIfTheirLevelIsRemoved) {
    UserProgress& progress = GetProgress();
    ContentContainer& content = *GetConfiguration().contentContainer;
    const auto cities = content.cities;
    const int last = cities.back().cityId;
    const auto removeCity = [](auto& all, int id) { all.erase(all.begin() + id); };
    const auto shortenCity = [](auto& all, int id) {
        all[id].levelCount = 10;
        all[id].gates.resize(1);
        all[id].gates[0].levelNumber = 10;
    };
    struct {
        WorldLevelIndex before;
        std::function<void(std::vector<ContentContainer::City>&, int)> change;
        WorldLevelIndex after;
    } const cases[] = {
        {{0, 0}, removeCity, {1, 0}},
        {{1, 12}, removeCity, {2, 12}},
        {{0, 25}, shortenCity, {1, 15}},
        {{last, 12}, removeCity, {last, 12}},
        {{last, 15}, shortenCity, {last, 15}},
    };
    for (const auto& [before, change, after] : cases) {
        SCOPED_TRACE(before.ToString());
        progress.Reset();
        progress.SetMaxWorld(before.worldIndex);
        progress.SetMaxLevel(before.levelIndex);
        change(content.cities, before.worldIndex);
        content.ClearCachedRunningCities();
        progress.Repair();
        EXPECT_EQ(progress.GetMax(), after);
        const bool isAfterLastCity = after == before;
        EXPECT_EQ(progress.GetCurrentWorld().GetWorldId(), isAfterLastCity ? WorldLevelIndex::endOfContentWorld : after.worldIndex);
        content.cities = cities;
        content.ClearCachedRunningCities();
        progress.Repair();
        EXPECT_EQ(progress.GetMax(), after);
        EXPECT_EQ(progress.GetCurrentWorld().GetWorldId(), after.worldIndex);
    }
}

TEST_F(UserProgressTest, GateThatMovesBelowThePlayersLevelStaysOpen) {
    UserProgress& progress = GetProgress();
    ContentContainer& content = *GetConfiguration().contentContainer;
    progress.SetMaxLevel(32);
    progress.Repair();
    content.cities[0].gates[1].levelNumber = 28;
    content.ClearCachedRunningCities();
    EXPECT_EQ(progress.GetWorld(0).GetCurrentLevel().GetIndex(), 32);
    Win(0, 32);
    EXPECT_EQ(progress.GetWorld(0).GetCurrentLevel().GetIndex(), 33);
}

TEST_F(UserProgressTest, UnlockAllCoversEverythingBelowTheHighestLevel) {
    UserProgress& progress = GetProgress();
    progress.SetMaxWorld(2);
    progress.SetMaxLevel(3);
    progress.UnlockProgressUpToMaxLevel();
    EXPECT_TRUE(progress.GetWorld(0).HasClaimedAllGates() && progress.GetWorld(1).HasClaimedAllGates());
    EXPECT_EQ(progress.GetWorld(0).GetCollection().GetClaimedCollectableCount(), 9);
    EXPECT_FALSE(progress.GetWorld(2).GetCollection().GetGateClaimed(0));
    EXPECT_TRUE(GetLevel(2, 3).GetMaxScore() == 1 && GetLevel(2, 4).GetMaxScore() == -1);
}

TEST_F(UserProgressTest, AdsAreCountedPerLocalDay) {
    Engine::Clock::Stop(Engine::UtcTime(std::chrono::hours(24 * 400 + 22)));
    Engine::Clock::SetLocalZone("Asia/Tokyo");
    EXPECT_EQ(GetProgress().CountRewardedAd(), 1);
    Engine::Clock::Advance(4 * 3600);
    EXPECT_EQ(GetProgress().CountRewardedAd(), 2);
    Engine::Clock::Advance(14 * 3600);
    EXPECT_EQ(GetProgress().CountRewardedAd(), 1);
}

TEST_F(UserProgressTest, PlayedTutorialsAreRemembered) {
    using Zuzivaz::BoostTypes, Zuzivaz::SpecialType;
    UserProgress& progress = GetProgress();
    progress.SetContinueFTUEPlayedSetting(SpecialType::Bomb, true);
    EXPECT_TRUE(progress.GetContinueFTUEPlayedSetting("Bomb"));
    progress.SetContinueFTUEPlayedSetting(SpecialType::Bomb, false);
    EXPECT_TRUE(progress.GetPlayedFTUEs().empty());

    progress.SetPlayedFTUEs({"HighlightPrelevelBoostFTUE", "DartFTUE"});
    EXPECT_TRUE(progress.HasPlayedBoostFTUE(BoostTypes::HighlightPlayableTiles));
    EXPECT_FALSE(progress.HasPlayedPowerUpFTUE(SpecialType::HighlightBoost));
    EXPECT_TRUE(progress.HasPlayedPowerUpFTUE(SpecialType::Dart));
    EXPECT_FALSE(progress.HasPlayedPowerUpFTUE(SpecialType::Time));
}

}  // namespace Corvex
