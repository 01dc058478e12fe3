#include "game/backend/GameConfigLoader.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/tournaments/TournamentTest.h"

namespace Corvex {

class LeaderboardBehaviourTest : public TournamentTest {
protected:
    LeaderboardBehaviourTest() {
        hub->StartRoutine(hub->Start());
        Step();
        Step();
        GetProgress().SetMaxLevel(30);
    }
    void Bring(std::vector<TournamentData> definitions) {
        GetConfiguration().tournaments = std::move(definitions);
        backend->syncs.clear();
        DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
        Step();
        if (backend->syncs.empty()) return;
        sent = Get().GetLocalScore();   // the score that is sent before the new tournament begins
        backend->syncs.front().onResult({.success = true});
        Step();
        EndConfiguration();
    }
    void EndConfiguration() {   // ends the repeated request for the configuration
        ASSERT_FALSE(backend->configurations.empty());
        backend->configurations.back().onException({"no answer", 0, ""});
        Step();
    }
    int sent = -1;
    void Win(int level, int stars) {
        Get().Update();
        GetLevel(0, level).Won(100, stars, level + 1, false);
    }
};

TEST_F(LeaderboardBehaviourTest, NewTournamentBeginsWithoutARestart) {
    Bring({Define(Kind::UserBlueStar, 12, -1, 24, 2)});
    Win(0, 3);
    EXPECT_EQ(Get().GetLocalScore(), 3);
    EXPECT_TRUE(GetSetting().GetStartPopupPending().GetValue());
    EXPECT_FALSE(GetSetting().GetEndPopupPending().GetValue());
    GetSetting().GetStartPopupPending().SetValue(false);

    // Wins after the end of a tournament don't change its score.
    Engine::Clock::Advance(25 * 3600);
    Win(0, 1);
    EXPECT_EQ(Get().GetLocalScore(), 3);

    Bring({Define(Kind::UserBlueStar, 13, -1, 24, 3)});
    EXPECT_EQ(sent, 3);
    EXPECT_EQ(Get().GetConfiguredId(), 13);
    EXPECT_TRUE(Get().CanParticipate());
    EXPECT_EQ(GetSetting().GetOldScore(), 3);
    Win(0, 2);
    EXPECT_EQ(Get().GetLocalScore(), 2);

    // The data of the old tournament is kept until its end was shown.
    EXPECT_TRUE(GetSetting().GetEndPopupPending().GetValue());
    EXPECT_FALSE(GetSetting().GetStartPopupPending().GetValue());
    EXPECT_EQ(GetSetting().GetLastStartedSeen(), 12);
    EXPECT_EQ(GetSetting().GetLastLeaderboardId(), "0_0_12_2_7");
    GetSetting().GetEndPopupPending().SetValue(false);
    leaderboard->MarkDuePopups();
    EXPECT_TRUE(GetSetting().GetStartPopupPending().GetValue());
    EXPECT_EQ(GetSetting().GetLastLeagueStartedSeen(), 3);
    GetSetting().GetStartPopupPending().SetValue(false);
    leaderboard->MarkDuePopups();
    EXPECT_FALSE(GetSetting().GetStartPopupPending().GetValue());
}

TEST_F(LeaderboardBehaviourTest, TournamentTimesFollowTheTimeZone) {
    Bring({Define(Kind::UserBlueStar, 12, -1, 24)});
    const auto there = Define(Kind::UserBlueStar, 12, -6, 19);
    Bring({there});
    EXPECT_EQ(Get().GetEndDate(), there.GetEndDate());
}

// The player was offline at the end of the tournament. The backend only knows the new league after it has received the last
// scores.
TEST_F(LeaderboardBehaviourTest, LateScoresStillLeadToTheRightLeague) {
    Bring({Define(Kind::UserBlueStar, 12, -1, 24, 2)});
    Engine::Clock::Advance(25 * 3600);
    backend->syncs.clear();
    GetConfiguration().tournaments = {Define(Kind::UserBlueStar, 13, -1, 24, 2)};
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
    Step();
    backend->syncs.front().onResult({.success = true});
    Step();
    EXPECT_EQ(Get().GetConfiguredId(), 12);
    GetConfiguration().tournaments.front().tournamentInfo.league = 3;
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
    EndConfiguration();
    EXPECT_EQ(Get().GetConfiguredId(), 13);
    EXPECT_EQ(Get().GetLeague(), LeagueType::Gold);
}

TEST_F(LeaderboardBehaviourTest, MissedStartIsNotAnnouncedLater) {
    Bring({Define(Kind::UserBlueStar, 12, -1, 24)});
    ASSERT_TRUE(GetSetting().GetStartPopupPending().GetValue());
    Engine::Clock::Advance(25 * 3600);
    const CommandLibrary::CommandQueue queue;
    queue.Enqueue(leaderboard->ShowPusWhenAllowed());
    queue.Update(0);
    EXPECT_FALSE(GetSetting().GetStartPopupPending().GetValue());
}

TEST_F(LeaderboardBehaviourTest, ScoreFromAnotherDeviceIsKept) {
    auto& score = GetLevel(0, 0).GetTournamentScore(Kind::UserBlueStar);
    score.SetId(12);
    score.SetScore(2);
    auto& old = GetLevel(0, 1).GetTournamentScore(Kind::UserBlueStar);
    old.SetId(11);
    old.SetScore(3);
    Bring({Define(Kind::UserBlueStar, 12, -1, 24)});
    EXPECT_EQ(Get().GetLocalScore(), 2);
    EXPECT_EQ(old.GetScore(), 0);
}

TEST_F(LeaderboardBehaviourTest, InvalidTournamentsAreIgnored) {
    for (const auto& definition : {Define(Kind::UserBlueStar, -1, -1, 24), Define(Kind::UserBlueStar, 5, 24, 1)}) {
        Bring({definition});
        EXPECT_FALSE(Get().HasData());
        EXPECT_EQ(GetSetting().GetCurrentId(), -1);
    }
}

TEST_F(LeaderboardBehaviourTest, LeaderboardShowsTheRunningNextOrLastTournamentAndTheLastResult) {
    const struct {
        std::pair<int, int> stars, wins;   // hours until the start and the end
        Kind suitable, ranked;
    } cases[] = {
        {{-1, 1}, {2, 3}, Kind::UserBlueStar, Kind::UserBlueStar},
        {{2, 3}, {-1, 1}, Kind::UserFirstWins, Kind::UserFirstWins},
        {{5, 6}, {2, 3}, Kind::UserFirstWins, Kind::UserBlueStar},
        {{-9, -8}, {2, 3}, Kind::UserFirstWins, Kind::UserBlueStar},
        {{-9, -8}, {-5, -4}, Kind::UserFirstWins, Kind::UserFirstWins},
    };
    int number = 0;
    for (const auto& [stars, wins, suitable, ranked] : cases) {
        ++number;
        Bring({Define(Kind::UserBlueStar, number, stars.first, stars.second),
               Define(Kind::UserFirstWins, number + 100, wins.first, wins.second)});
        EXPECT_EQ(leaderboard->GetSuitableTournament(SharedLeagueTypes::UserLeagues).GetTournamentType(), suitable) << number;
        EXPECT_EQ(leaderboard->GetRankedTournament(SharedLeagueTypes::UserLeagues).GetTournamentType(), ranked) << number;
    }
}

}  // namespace Corvex
