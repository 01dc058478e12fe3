#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/events/CalendarTest.h"
#include "game/state/events/MiniTournamentSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/tournaments/mini/MiniTournamentManager.h"

namespace Corvex {

using namespace std::chrono_literals;
using Zuzivaz::EOCLevelContext;
using Zuzivaz::LevelContext;
using Zuzivaz::LevelData;
using Zuzivaz::TileSetLevelContext;

// A regatta (`MiniTournament`) with three stages, and one other boat that wins every ten minutes.
class MiniTournamentTest : public CalendarTest {
protected:
    MiniTournamentTest() {
        for (const char* id : {"first", "second", "third", "comfort"}) {
            Bundle& bundle = GetConfiguration().bundles.emplace_back();
            bundle.id = id;
            bundle.goods[GoodType::Gold] = id == std::string("comfort") ? 1 : 100;
        }
        GetConfiguration().PrepareData();
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        DataFramework::Get<NetworkReachabilityChecker>()->ForceCheck();
        Begin();
    }

    ~MiniTournamentTest() override { Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable); }

    void Begin() {
        Use(R"([{"type": "MiniTournament", "id": "regatta", "numericId": 19, "minLevel": 1,
            "bots": [{"botType": "Easy", "winMinTick": 10, "winMaxTick": 10, "loseMinTick": 10, "loseMaxTick": 10}],
            "stageConfigs": [
                {"rewardBundles": "first", "numberOfWins": 2, "numberOfEasyBots": 1, "numberOfHardBots": 3,
                 "consolationPrize": "comfort", "minLevelConsolation": 1, "maxConsolationCount": 1},
                {"rewardBundles": "second", "numberOfWins": 3, "numberOfEasyBots": 1},
                {"rewardBundles": "third", "numberOfWins": 4, "numberOfEasyBots": 1}]}])");
        Run(manager->TryActivateEvent(race));
        race.SetHasSeenIntro(true);   // normally set by a popup
        runner->StartRace();
    }
    void Play(LeaveLevelType end, int level = 0, const LevelContext& context = LevelContext()) {
        LevelData data;
        data.absoluteLevelNumber = level + 1;
        data.worldLevelIndex = {0, level};
        race.HandleLevelStart(context, data);
        race.HandleLevelQuit(end, context, data);
    }
    void Win(int levels) {
        for (int i = 0; i < levels; ++i) Play(LeaveLevelType::Win);
    }
    int TakeGold() {
        const int gold = hub->GetConsumables().GetGold();
        hub->GetConsumables().SetGold(0);
        return gold;
    }
    void IntroduceNext() {
        EXPECT_FALSE(race.GetHasSeenIntro()) << "the old race is still running";
        runner->StartRace();
        race.SetHasSeenIntro(true);
    }

    MiniTournamentSetting& race = GetProgress().GetEvent<MiniTournamentSetting>();
    Engine::Handle<MiniTournamentManager> runner = DataFramework::Get<MiniTournamentManager>();
};

TEST_F(MiniTournamentTest, StagesFollowEachOtherAndTheLastOneRepeats) {
    ASSERT_TRUE(race.IsActive());
    EXPECT_EQ(runner->GetCurrentStageBots().size(), 1u) << "the event defines no hard boats";
    TakeGold();
    for (const auto& [stage, wins] : {std::pair(0, 2), {1, 3}, {2, 4}, {2, 4}}) {
        EXPECT_EQ(race.GetPlayerCurrentStage(), stage);
        Win(wins);
        EXPECT_EQ(race.GetPlayerCurrentStreak(), wins);
        const auto end = runner->RecordRaceEnd();
        EXPECT_TRUE(end.playerWin);
        EXPECT_EQ(end.stage, stage);
        EXPECT_EQ(TakeGold(), 100);
        IntroduceNext();
        EXPECT_EQ(race.GetPlayerCurrentStreak(), 0);
        EXPECT_FALSE(race.GetWon());
    }
    EXPECT_TRUE(race.GetIsFinalStageRepeat());
}

TEST_F(MiniTournamentTest, BoatThatFinishesFirstWins) {
    TakeGold();
    Wait(19min);
    EXPECT_FALSE(race.HasOpponentReachedFinish());
    for (const int consolation : {1, 0}) {   // the consolation prize is only granted once per stage
        Wait(20min);
        EXPECT_TRUE(race.HasOpponentReachedFinish());
        Win(2);
        EXPECT_FALSE(runner->RecordRaceEnd().playerWin);
        EXPECT_EQ(TakeGold(), consolation);
        EXPECT_EQ(race.GetPlayerCurrentStage(), 0);
        IntroduceNext();
    }
}

TEST_F(MiniTournamentTest, PlayerWinsIfTheOtherBoatArrivesLater) {
    Win(2);
    Wait(8h);
    EXPECT_TRUE(runner->RecordRaceEnd().playerWin);
}

TEST_F(MiniTournamentTest, WonRaceIsRewardedEvenIfTheEventEndsFirst) {
    TakeGold();
    Win(2);
    manager->DisableEvent(Placements::None, "Expired", race, nullptr);
    EXPECT_EQ(TakeGold(), 100);
}

TEST_F(MiniTournamentTest, LostLevelEndsTheRace) {
    EXPECT_FALSE(runner->CanLoseInLevel());
    Win(1);
    EXPECT_TRUE(runner->CanLoseInLevel());
    Play(LeaveLevelType::AbortFromMap);
    runner->RecordLostRace();
    IntroduceNext();
    EXPECT_EQ(race.GetPlayerCurrentStreak(), 0);
    EXPECT_EQ(race.GetPlayerCurrentStage(), 0);
}

// After the win that ends a race, the player may play another level before the map shows the result.
TEST_F(MiniTournamentTest, WonRaceCannotBeLostAnyMore) {
    Win(2);
    Play(LeaveLevelType::Lose);
    Run(runner->LoseInLevel());
    EXPECT_TRUE(race.GetHasSeenIntro()) << "the win isn't booked yet";
    EXPECT_TRUE(runner->RecordRaceEnd().playerWin);
}

TEST_F(MiniTournamentTest, NextEventStartsWithANewRace) {
    Win(2);
    runner->RecordRaceEnd();
    TakeGold();
    manager->DisableEvent(Placements::None, "Expired", race, nullptr);
    EXPECT_EQ(TakeGold(), 0) << "the win was already rewarded";
    EXPECT_TRUE(race.showEndProcess);
    EXPECT_FALSE(race.IsActive());
    race.SetHasSeenEventCompleted(true);   // the player has seen the end of the event
    Begin();
    EXPECT_FALSE(race.GetHasSeenEventCompleted());
    EXPECT_FALSE(race.showEndProcess);
    EXPECT_EQ(race.GetPlayerCurrentStage(), 0);
}

TEST_F(MiniTournamentTest, OnlyNewLevelsCountForTheRace) {
    GetProgress().SetMaxWorld(1);
    GetProgress().SetMaxLevel(4);
    GetProgress().UnlockProgressUpToMaxLevel();
    const struct {
        const char* name;
        std::unique_ptr<LevelContext> context;
        int world, level;   // the first city has 60 levels
        bool counts;
    } cases[] = {
        {"the highest level", std::make_unique<LevelContext>(), 1, 64, true},
        {"the level before", std::make_unique<LevelContext>(), 1, 63, false},
        {"a level of an earlier city", std::make_unique<LevelContext>(), 0, 59, false},
        {"a level for a tile set", std::make_unique<TileSetLevelContext>(), 0, 3, true},
        {"a level at the end of content", std::make_unique<EOCLevelContext>(), WorldLevelIndex::endOfContentWorld, 240, true},
    };
    for (const auto& [name, context, world, level, counts] : cases) {
        SCOPED_TRACE(name);
        race.SetPlayerCurrentStreak(0);
        LevelData data;
        data.absoluteLevelNumber = level + 1;
        data.worldLevelIndex = {world, level % 60};
        race.HandleLevelStart(*context, data);
        race.HandleLevelQuit(LeaveLevelType::Win, *context, data);
        EXPECT_EQ(race.GetPlayerCurrentStreak(), counts);
    }
}

TEST_F(MiniTournamentTest, RaceIsIgnoredAfterOptingOut) {
    race.SetOptOut(true);
    Wait(60min);
    Win(2);
    EXPECT_EQ(race.GetPlayerCurrentStreak(), 0);
    EXPECT_FALSE(race.HasOpponentReachedFinish());
    EXPECT_TRUE(runner->GetCurrentStageBots().empty());
}

}  // namespace Corvex
