#include "game/events/Challenges.h"

#include "engine/scene/World.h"
#include "game/events/CalendarTest.h"
#include "game/state/storage/CloudSync.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex::Zuzivaz {

using namespace std::chrono_literals;

// Starts at 20:00 local time, in any time zone.
class ChallengesTest : public CalendarTest {
protected:
    ChallengesTest() {
        const auto local = std::chrono::floor<std::chrono::days>(Engine::Clock::GetUtc()) + 20h;
        Engine::Clock::Stop(local - Engine::Clock::GetLocalOffset(Engine::Clock::GetUtc()));
        for (const char* type : {"Matches", "WinLevels", "Teddies", "UseGold", "Nothing"}) {
            DynamicChallenge& goal = GetConfiguration().dynamicChallenges.emplace_back();
            goal.challengeType = type;
            goal.minWorld = 1;
            goal.minLevel = 5;
            goal.goals = {10, 20, 30};
        }
        GetConfiguration().ui.challenges.productIds = {"tier5", "tier10", "tier15"};
        hub->StartRoutine(hub->Start());
        Open();
    }
    void Open() {
        Engine::SceneObject& tasks = Engine::SceneObject::Create("Tasks");
        tasks.GetTransform().SetParent(&hub->GetTransform(), false);
        challenges = &tasks.AddComponent<Challenges>();
        for (int i = 0; i < 5; ++i) Step();
    }
    void Close() {
        challenges->GetObject().Destroy();
        Step();
    }
    void ReachLevel() {
        GetProgress().SetMaxLevel(4);
        Step();
    }
    std::set<ChallengeType> GetTypes() const {
        std::set<ChallengeType> types;
        for (const auto& each : challenges->dailyChallenges) types.insert(each->GetType());
        return types;
    }
    Challenge& Get(int slot) { return *challenges->dailyChallenges.at(slot); }
    void Finish(int slot) {
        challenges->IncreaseProgress(Get(slot).GetType(), Get(slot).GetGoalAmount());
        challenges->ApplyDailyChallengeProgress();
    }

    Engine::Handle<Challenges> challenges;
};

TEST_F(ChallengesTest, ThreeDifferentTasksStartAtTheirFirstLevel) {
    EXPECT_FALSE(challenges->HasStartedDailies());
    ReachLevel();
    EXPECT_TRUE(challenges->HasStartedDailies());
    EXPECT_EQ(GetTypes().size(), 3u);
    EXPECT_FALSE(GetTypes().contains(ChallengeType::None));
    EXPECT_EQ(Get(2).GetGoalAmount(), 30);
    EXPECT_NEAR(GetProgress().GetDailyChallengeSecondsLeft(), std::chrono::duration<double>(7h).count(), 1);
}

TEST_F(ChallengesTest, TaskProgressCountsAfterTheLevelAndIsPaidOnce) {
    ReachLevel();
    challenges->IncreaseProgress(Get(0).GetType(), 12);
    challenges->IncreaseProgress(Get(0).GetType(), -2);
    EXPECT_EQ(Get(0).GetCollected(), 0);
    EXPECT_FALSE(challenges->Claim(Get(0)).has_value());
    challenges->ApplyDailyChallengeProgress();
    EXPECT_EQ(Get(0).GetCollected(), 10);
    EXPECT_EQ(challenges->GetClaimableDailyChallengeCount(), 1);
    EXPECT_TRUE(challenges->Claim(Get(0)).has_value());
    EXPECT_FALSE(challenges->Claim(Get(0)).has_value());
    EXPECT_TRUE(Get(0).GetClaimed()) << "the task stays claimed until tomorrow";
}

// The new configuration doesn't contain the tasks that the player has started, or asks for different amounts.
TEST_F(ChallengesTest, StartedTasksStayIfTheConfigurationChanges) {
    ReachLevel();
    const std::pair<ChallengeType, int> old[] = {{ChallengeType::Trunks, 9}, {ChallengeType::Matches, 400}};
    for (int slot = 0; slot < 2; ++slot) {
        const auto [type, amount] = old[slot];
        Get(slot).Init(type, amount);
        challenges->IncreaseProgress(type, amount / 2);
    }
    challenges->ApplyDailyChallengeProgress();
    Close();
    Open();
    for (int slot = 0; slot < 2; ++slot) {
        const auto [type, amount] = old[slot];
        EXPECT_EQ(Get(slot).GetType(), type);
        EXPECT_EQ(Get(slot).GetGoalAmount(), amount);
        EXPECT_EQ(Get(slot).GetCollected(), amount / 2);
        challenges->IncreaseProgress(type, amount - amount / 2);
        challenges->ApplyDailyChallengeProgress();
        EXPECT_TRUE(challenges->Claim(Get(slot)).has_value());
    }
}

TEST_F(ChallengesTest, TaskForGoldenTilesHasASecondName) {
    ReachLevel();
    GetProgress().GetDailyChallenges()[0].SetType("GoldMatches");
    challenges->IncreaseProgress(ChallengeType::GoldTiles, 2);
    challenges->ApplyDailyChallengeProgress();
    EXPECT_EQ(Get(0).GetCollected(), 2);
}

TEST_F(ChallengesTest, TasksCountEverythingThatThePlayerSpends) {
    const std::pair<ChallengeType, GoodType> kinds[] = {{ChallengeType::UseGold, GoodType::Gold},
                                                        {ChallengeType::UseBoost, GoodType::BoostBombs},
                                                        {ChallengeType::UsePowerUp, GoodType::PowerUpHint}};
    const auto set = [this](GoodType good, int count) { hub->GetConsumables().GetGoodSetting(good)->SetValue(count); };
    for (const auto& [type, good] : kinds) set(good, 9);
    Close();
    Open();   // the player starts the game with these goods
    ReachLevel();
    for (const auto& [type, good] : kinds) {
        Get(0).Init(type, 30);
        for (const int count : {8, 12, 10}) set(good, count);
        EXPECT_EQ(Get(0).GetCollected(), 1 + 2) << Engine::ToName(type);
    }
}

TEST_F(ChallengesTest, LoadedGameGetsMissingTasks) {
    ReachLevel();
    GetProgress().GetDailyChallenges()[1].Reset();   // the game from the other device has no second task
    hub->GetCloudSync().serverProgressApplied();
    EXPECT_NE(Get(1).GetType(), ChallengeType::None);
}

TEST_F(ChallengesTest, BlueStarTaskNeedsATournamentForMostOfTheDay) {
    auto& goals = GetConfiguration().dynamicChallenges;
    goals.resize(1);
    goals[0].challengeType = "BlueStars";
    ReachLevel();
    const std::pair<std::pair<int, int>, bool> cases[] = {{{-50, 21}, true}, {{3, 50}, true}, {{-50, 19}, false},
                                                          {{5, 50}, false}, {{0, 0}, false}};
    for (const auto& [hours, isAskedFor] : cases) {
        TournamentData tournament;
        const auto getTime = [](int hour) {
            return Engine::Clock::GetUnixMilliseconds() + std::chrono::milliseconds(hour * 1h).count();
        };
        if (hours.second != 0) {
            std::tie(tournament.startTimestamp, tournament.endTimestamp) =
                std::pair(getTime(hours.first), getTime(hours.second));
        }
        leaderboard->GetTournament(TournamentTypes::UserBlueStar).UpdateTournamentData(&tournament);
        for (int slot = 0; slot < 3; ++slot) GetProgress().GetDailyChallenges()[slot].Reset();
        hub->GetCloudSync().serverProgressApplied();
        EXPECT_EQ(GetTypes().contains(ChallengeType::BlueStars), isAskedFor) << hours.first << " to " << hours.second;
    }
}

TEST_F(ChallengesTest, TasksOfAWrongDateEndOnceTheDateIsCorrected) {
    Wait(24h * 365);
    ReachLevel();
    Finish(1);
    challenges->Claim(Get(1));
    Wait(-24h * 365);
    Step();
    EXPECT_FALSE(Get(1).GetClaimed());
}

// Sets the time zone before the base class ChallengesTest is constructed.
struct Zone {
    explicit Zone(const std::string& name) { Engine::Clock::SetLocalZone(name); }
};
class DailyResetTest : Zone, public ChallengesTest, public testing::WithParamInterface<std::tuple<std::string, bool>> {
protected:
    DailyResetTest() : Zone(std::get<0>(GetParam())) {}
    void Sleep(std::chrono::seconds time) {
        const bool isClosed = std::get<1>(GetParam());
        if (isClosed) Close();
        Wait(time);
        isClosed ? Open() : Step();
    }
};
INSTANTIATE_TEST_SUITE_P(, DailyResetTest, testing::Combine(testing::Values("Asia/Tokyo", "America/Los_Angeles"), testing::Bool()));

TEST_P(DailyResetTest, NewTasksStartAtThreeButCompletedTasksStay) {
    ReachLevel();
    Finish(0);
    Finish(1);
    challenges->Claim(Get(1));
    const int reached = Get(0).GetCollected();
    Sleep(6h + 59min);
    EXPECT_TRUE(Get(1).GetClaimed());
    Sleep(2min);
    EXPECT_FALSE(Get(1).GetClaimed());
    EXPECT_EQ(Get(1).GetCollected(), 0);
    EXPECT_EQ(Get(0).GetCollected(), reached);
    EXPECT_TRUE(challenges->Claim(Get(0)).has_value());
    EXPECT_FALSE(Get(0).GetClaimed()) << "a new task has replaced the claimed task";
}

}  // namespace Corvex::Zuzivaz
