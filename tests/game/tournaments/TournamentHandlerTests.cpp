#include "engine/graphics/Image.h"
#include "engine/scene/Templates.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/tournaments/TournamentTest.h"

namespace Corvex {

using enum LeaderboardState;

class TournamentHandlerTest : public TournamentTest {};

TEST_F(TournamentHandlerTest, StateFollowsFromDatesLevelScoreAndRanking) {
    enum Ranking { None, WithoutOwn, Own };
    const struct {
        const char* name;
        Kind type;
        std::optional<std::pair<double, double>> hours;   // until the start and the end
        int level;
        int stars;
        Ranking ranking;
        LeaderboardState state;
        bool canParticipate;
    } cases[] = {
        {"no definition", Kind::UserBlueStar, {}, 50, 0, None, NoConfig, false},
        {"level too low", Kind::UserBlueStar, {{-1, 1}}, 39, 0, None, UnderMinLevel, false},
        {"the first level that counts", Kind::UserBlueStar, {{-1, 1}}, 40, 0, None, RunningNoScore, true},
        {"stars that the backend doesn't know", Kind::UserBlueStar, {{-1, 1}}, 50, 1, None, RunningCachedScore, true},
        {"others have played", Kind::UserBlueStar, {{-1, 1}}, 50, 0, WithoutOwn, RunningNoScore, true},
        {"ranked", Kind::UserBlueStar, {{-1, 1}}, 50, 1, Own, RunningWithScore, true},
        {"just begun", Kind::UserBlueStar, {{0, 1}}, 50, 0, None, RunningNoScore, true},
        {"not started yet", Kind::UserBlueStar, {{1, 2}}, 50, 0, None, FinishedNoScore, false},
        {"not started yet, ranked in the last one", Kind::UserBlueStar, {{1, 2}}, 50, 0, Own, FinishedWithScore, false},
        {"the moment of the end", Kind::UserBlueStar, {{-1, 0}}, 50, 0, Own, NoConfig, false},
        {"over", Kind::UserBlueStar, {{-2, -1}}, 50, 3, Own, FinishedWithScore, false},
        {"over for a week", Kind::UserBlueStar, {{-200, -168}}, 50, 0, None, FinishedNoScore, false},
        {"over for longer", Kind::UserBlueStar, {{-200, -169}}, 50, 0, Own, NoConfig, false},
        {"first wins have a level of their own", Kind::UserFirstWins, {{-1, 1}}, 44, 0, None, UnderMinLevel, false},
        {"no minimum level at the end of content", Kind::UserEOC, {{-1, 1}}, 0, 0, None, RunningNoScore, true},
        {"everybody is ranked at the end of content", Kind::UserEOC, {{-1, 1}}, 0, 0, WithoutOwn, RunningWithScore, true},
    };
    GetConfiguration().ui.blueStarTournaments.minLevel = 40;
    GetConfiguration().ui.firstWinsTournaments.minLevel = 45;
    int number = 0;
    for (const auto& [name, type, hours, level, stars, ranking, state, canParticipate] : cases) {
        SCOPED_TRACE(name);
        GetProgress().SetMaxLevel(level);
        TournamentHandler handler(type);
        ++number;
        if (hours) {
            auto definition = Define(type, number, 0, 0);
            definition.startTimestamp += static_cast<std::int64_t>(hours->first * hour);
            definition.endTimestamp += static_cast<std::int64_t>(hours->second * hour);
            handler.UpdateTournamentData(&definition);
        }
        auto& score = GetLevel(0, 0).GetTournamentScore(type);
        score.SetId(number);
        score.SetScore(stars);
        backend->leaderboards.clear();
        handler.UpdateStateWithForceRefresh();
        EXPECT_EQ(backend->leaderboards.size(), handler.HasMinRequirements());
        if (ranking != None && !backend->leaderboards.empty()) {
            backend->leaderboards.front().onResult(MakeRanking(ranking == Own ? std::optional(1) : std::nullopt));
        }
        EXPECT_EQ(handler.ReadState(), state);
        handler.UpdateStateWithForceRefresh();
        EXPECT_EQ(handler.CanParticipate(), canParticipate);
    }
}

TEST_F(TournamentHandlerTest, StateChangesAreReportedOnceAndRankingsRequestedAgain) {
    std::vector<LeaderboardState> told;
    const auto token =
        TournamentHandler::stateChanged.Add([&](TournamentHandler& tournament) { told.push_back(tournament.GetState()); });
    const auto take = [&] { return std::exchange(told, {}); };
    using States = std::vector<LeaderboardState>;
    const auto network = DataFramework::Get<NetworkReachabilityChecker>();
    network->ForceCheck();

    const auto definition = Define(Kind::UserBlueStar, 3, 1, 2);
    TournamentHandler handler(Kind::UserBlueStar);
    handler.UpdateTournamentData(&definition);
    handler.Update();
    handler.Update();
    EXPECT_EQ(take(), States{FinishedNoScore});
    backend->leaderboards.back().onResult(MakeRanking(0));
    handler.Update();
    EXPECT_EQ(take(), States{FinishedWithScore});

    Engine::Clock::Advance(3600);   // the next tournament begins
    handler.Update();
    EXPECT_EQ(take(), States{RunningNoScore});

    backend->leaderboards.back().onResult(MakeRanking(2));
    handler.Update();
    EXPECT_EQ(take(), States{RunningWithScore});
    EXPECT_EQ(handler.GetOwnRank(), 2);
    EXPECT_EQ(handler.GetCurrentLeaderboard()->topRanks[1].rank, 1);
    EXPECT_EQ(TournamentHandler::promotionRanks[Kind::UserBlueStar], 1);
    backend->leaderboards.back().onResult(nullptr);
    handler.Update();
    EXPECT_EQ(take(), States{RunningNoScore});
    EXPECT_EQ(TournamentHandler::promotionRanks[Kind::UserBlueStar], 0);
    TournamentHandler::stateChanged.Remove(token);
}

TEST_F(TournamentHandlerTest, MenuButtonOnlyShowsARunningTournament) {
    GetConfiguration().ui.blueStarTournaments.minLevel = 40;
    GetProgress().SetMaxLevel(50);
    const auto definition = Define(Kind::UserBlueStar, 3, -1, 1);
    Get().UpdateTournamentData(&definition);
    Get().UpdateStateWithForceRefresh();
    auto& button = Engine::SceneObject::Instantiate(*Engine::Templates::Get("BottomUi").Find("Elements/Ranking"));
    const auto picture = button.Find("Icon/Tournament/Picture")->GetComponent<Engine::Image>();
    Step();
    EXPECT_TRUE(picture->IsEnabled());
    Engine::Clock::Advance(2 * 3600);
    Get().UpdateStateWithForceRefresh();
    EXPECT_FALSE(picture->IsEnabled());
}

TEST_F(TournamentHandlerTest, GiftRanksAreListedInDescendingOrder) {
    using RankData = TournamentData::LeagueDefinition::RankData;
    const auto make = [](int min, int max) { return RankData{.rank = {{{min, max}}}}; };
    TournamentHandler handler(Kind::UserFirstWins);
    handler.UpdateGiftRanks({make(0, 0), make(1, 2), make(3, 9), make(10, -1)});
    EXPECT_EQ(TournamentHandler::lastRanksOfGiftTiers[Kind::UserFirstWins], (std::vector{9, 2, 0}));
    handler.UpdateGiftRanks({make(0, 5)});
    EXPECT_TRUE(TournamentHandler::lastRanksOfGiftTiers[Kind::UserFirstWins].empty());
}

}  // namespace Corvex
