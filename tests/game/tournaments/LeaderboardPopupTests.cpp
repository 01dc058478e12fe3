#include "engine/graphics/Image.h"
#include "engine/platform/Platform.h"
#include "engine/text/Text.h"
#include "game/Play.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/PopupTest.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/TournamentSetting.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/popups/PopupLeaderboard.h"

namespace Corvex::Zuzivaz {

// Tests the tournament of blue stars with four participants, including the player.
class LeaderboardPopupTest : public Popup::PopupTest {
protected:
    static constexpr std::int64_t day = 86'400'000;

    void Begin(int daysUntilStart, int daysUntilEnd, int league = 1) {
        TournamentData definition;
        definition.tournamentInfo = {.tournament = 5, .league = league};
        definition.startTimestamp = Engine::Clock::GetUnixMilliseconds() + daysUntilStart * day;
        definition.endTimestamp = Engine::Clock::GetUnixMilliseconds() + daysUntilEnd * day;
        tournament.UpdateTournamentData(&definition);
        tournament.UpdateStateWithForceRefresh();
    }
    void Rank(int league = 1) {
        LeaderboardRanking ranking;
        ranking.leagueDefinition = {.leagueId = league, .playersPerDivision = 4, .promotionRanks = 2, .relegationRanks = 1};
        for (const int score : {30, 20, 20, 10}) {
            RankingUserProfile& player = ranking.topRanks.emplace_back();
            player.userId = std::to_string(ranking.topRanks.size());
            player.score = score;
        }
        ranking.topRanks[2].isOwn = true;
        ranking.ownEntry = ranking.topRanks[2];
        ranking.ownEntry->rank = 2;
        tournament.TakeLeaderboard(ranking);
        tournament.UpdateStateWithForceRefresh();
    }
    void Close() {
        Play::Until([this] { return !manager.GetShowSpinner(); });   // waits until the popup has received newer ranks
        Play::For(0.5);
        Play::Tap("PopupLeaderboard/Panel/CloseButton");
        Play::For(1.5);
        EXPECT_EQ(manager.GetStackedPopupNames(), "");
    }
    void Open() {
        manager.ShowPopup<PopupLeaderboard>();
        Play::For(1.5);
    }
    static std::string GetRankNumbers() {
        std::string numbers;
        const auto rows = Play::Find("PopupLeaderboard/Panel/Ranks/View/Rows");
        if (!rows) return numbers;
        for (const auto& row : rows->GetComponentsInChildren<LeaderboardProfileContainer>()) {
            numbers += std::to_string(row->GetRankNumber()) + " ";
        }
        return numbers;
    }
    static std::string GetLeagueName() {
        return Play::Find("PopupLeaderboard/Panel/League/Name")->GetComponent<Engine::Text>()->GetText();
    }

    LeaderboardBehaviour& tournaments = *DataFramework::Get<LeaderboardBehaviour>();
    TournamentHandler& tournament = tournaments.GetTournament(TournamentTypes::UserBlueStar);
};

TEST_F(LeaderboardPopupTest, PopupShowsTheRanksAndKeepsTheLastResult) {
    GetPlayer().GetProgress().SetMaxLevel(50);
    Begin(-1, 1);
    Open();
    EXPECT_TRUE(Play::IsShown("PopupLeaderboard/Panel/NoRank"));
    Rank();
    Play::For(0.1);
    EXPECT_FALSE(Play::IsShown("PopupLeaderboard/Panel/NoRank"));
    EXPECT_EQ(GetRankNumbers(), "1 2 2 4 ");
    EXPECT_EQ(GetLeagueName(), "Bronze league");
    Close();

    Begin(-2, -1);
    for (int i = 0; i < 2; ++i) {
        Open();
        EXPECT_EQ(GetRankNumbers(), "");
        Play::Tap("PopupLeaderboard/Panel/Result");
        EXPECT_EQ(GetRankNumbers(), "1 2 2 4 ");
        EXPECT_FALSE(Play::IsShown("PopupLeaderboard/Panel/Result"));
        Close();
    }

    Open();
    Play::Tap("PopupLeaderboard/Panel/Status/Help");
    Play::For(1.5);
    EXPECT_TRUE(Play::IsShown("PopupLeaderboardHelp/Panel/BlueStars"));
    EXPECT_FALSE(Play::IsShown("PopupLeaderboardHelp/Panel/FirstWins"));
}

TEST_F(LeaderboardPopupTest, PopupTellsWhyThereIsNoRanking) {
    using enum Engine::NetworkReachability;
    const auto setNetwork = [](Engine::NetworkReachability network) {
        Engine::Platform::SetNetworkReachability(network);
        DataFramework::Get<NetworkReachabilityChecker>()->ForceCheck();
        Play::For(0.1);
    };
    const auto getHint = [] { return Play::Find("PopupLeaderboard/Panel/NoRank/Text")->GetComponent<Engine::Text>()->GetText(); };
    const auto hasIconsInsteadOfScore = [] {
        return Play::Find("PopupLeaderboard/Panel/Status/Empty/Left")->GetComponent<Engine::Image>()->IsEnabled();
    };
    GetPlayer().GetProgress().SetMaxLevel(50);
    tournaments.allowUpdate = true;
    setNetwork(ReachableViaLocalAreaNetwork);
    Begin(-1, 1);
    Open();
    EXPECT_EQ(getHint(), Translate("pu_leaderboard_noRank"));
    EXPECT_TRUE(hasIconsInsteadOfScore());

    tournament.GetTournamentSetting().SetCurrentId(tournament.GetConfiguredId());
    GetPlayer().GetProgress().GetLevel({0, 50}).Won(9000, 3, 51, false);
    setNetwork(NotReachable);
    EXPECT_EQ(getHint(), Translate("generic_server_unreachable_message"));
    EXPECT_FALSE(hasIconsInsteadOfScore());

    Begin(1, 3);
    EXPECT_EQ(getHint(), Translate("tournament_nextSoon"));
    setNetwork(ReachableViaLocalAreaNetwork);
}

// The player may have been promoted in a tournament of the other type.
TEST_F(LeaderboardPopupTest, PopupNamesTheLeagueOfTheNextTournament) {
    GetPlayer().GetProgress().SetMaxLevel(50);
    Begin(-1, 1);
    Open();
    EXPECT_EQ(GetLeagueName(), "Bronze league");
    Begin(1, 3, /*league=*/2);
    EXPECT_EQ(GetLeagueName(), "Silver league");
}

// The player may have competed on another phone. When the tournament is over, they can have another league.
TEST_F(LeaderboardPopupTest, ResultNamesTheLeagueOfItsTournament) {
    GetPlayer().GetProgress().SetMaxLevel(50);
    Begin(1, 3, /*league=*/3);
    Rank(/*league=*/2);
    Open();
    EXPECT_EQ(GetLeagueName(), "Silver league");
}

TEST_F(LeaderboardPopupTest, RanksThatWereLostWhileThePopupWasClosedLeaveNoGap) {
    GetPlayer().GetProgress().SetMaxLevel(50);
    Begin(-1, 1);
    Rank();
    Open();
    Close();
    tournament.ResetRankingInfo();   // the connection is lost
    tournament.UpdateStateWithForceRefresh();
    Open();
    EXPECT_TRUE(Play::IsShown("PopupLeaderboard/Panel/NoRank"));
}

}  // namespace Corvex::Zuzivaz
