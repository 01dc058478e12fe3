#include "Named.h"
#include "game/backend/BuiltInBackendTest.h"
#include "game/words/TournamentTypes.h"
#include "services/backend/Players.h"
#include "services/people/Crowd.h"
#include "services/tournaments/TournamentCalendar.h"

namespace Corvex {

using Engine::Json;
using enum TournamentTypes;
using Services::TournamentDate;

// Players win a number of levels each day, with two stars for each level. The clock starts on a Monday in 2026.
class TournamentFunctionsTest : public BuiltInBackendTest {
protected:
    static constexpr double hour = 3600, day = 24 * hour;

    TournamentFunctionsTest() {
        Engine::Clock::Stop(std::chrono::sys_days(std::chrono::year(2026) / 3 / 2) + std::chrono::hours(12));
        Engine::Clock::SetLocalZone("Europe/Berlin");
    }

    struct Player {
        int wins = 0;
        int number = 0, score = 0;   // current tournament, and the player's score in it
    };

    static Json MakeLevel(int wins, TournamentTypes type, int number, int score) {
        const Json scores = {{std::to_string(static_cast<int>(type)), {{"id", number}, {"score", score}}}};
        return {{"maxScore", 900}, {"starCount", 2}, {"winCount", wins}, {"tournamentScores", scores}};
    }
    void Send(const std::string& identity, const Player& player, TournamentTypes type = UserBlueStar, int levels = 1) {
        Json all = {{"0", MakeLevel(player.wins, type, player.number, player.score)}};
        for (int i = 1; i < levels; ++i)
            all[std::to_string(i)] = {{"maxScore", 900}, {"starCount", 2}, {"winCount", 1}};
        SendLevels(identity, all);
    }
    void SendLevels(const std::string& identity, const Json& all) {
        Sync(identity, 100,
             {{"userData", {{"maxEngagedLevel", 200}, {"worlds", {{"0", {{"levels", all}}}}}}},
              {"forceOverride", true}});
    }
    Json Configure(const std::string& identity, TournamentTypes type) {
        const Json game = Get(Ask(identity, &Lambdas::GetConfiguration, Json::object()))["gameConfiguration"];
        for (const Json& tournament : game["tournaments"]) {
            if (tournament["tournamentInfo"]["type"] == type) return tournament;
        }
        return nullptr;
    }
    Json Rank(const std::string& identity, TournamentTypes type, const Json& board = nullptr) {
        return Get(Ask(identity, &Lambdas::GetLeaderboardRanking,
                       {{"tournamentType", type}, {"leaderboardId", board}, {"limit", 100}}));
    }
    std::vector<Json> GetRewards(const std::string& identity) {
        std::vector<Json> rewards;
        const Json inbox = Get(Ask(identity, &Lambdas::GetInbox, {{"excludedCodes", Json::array()}}));
        for (const Json& letter : inbox["unclaimedRequests"]) {
            if (letter["type"] == "Tournament") rewards.push_back(letter);
        }
        return rewards;
    }
    static void AdvanceTo(std::int64_t time) {
        Engine::Clock::Advance(static_cast<double>(time - Engine::Clock::GetUnixMilliseconds()) / 1000);
    }

    // Lets the player win `levelsPerDay` levels each day until `time`.
    void PlayUntil(std::int64_t time, const std::string& identity, Player& player, int levelsPerDay) {
        for (; Engine::Clock::GetUnixMilliseconds() + 86'400'000 < time; Engine::Clock::Advance(day)) {
            player.wins += levelsPerDay;
            Send(identity, player);
        }
        AdvanceTo(time);
    }
};

TEST_F(TournamentFunctionsTest, TournamentsStartAndEndInThePlayersEvening) {
    const auto tell = [](std::int64_t time) {
        const Engine::UtcTime at{std::chrono::milliseconds(time)};
        const auto local = at + Engine::Clock::GetLocalOffset(at);
        const auto itsDay = std::chrono::floor<std::chrono::days>(local);
        return fmt::format("{} {}", std::chrono::weekday(itsDay).iso_encoding(),
                           (local - itsDay) / std::chrono::minutes(1));
    };
    std::int64_t time = Engine::Clock::GetUnixMilliseconds();
    for (int week = 0; week < 60; ++week, time += 7LL * 86'400'000) {
        const auto stars = TournamentDate::FindRunningOrNext(UserBlueStar, time),
                   wins = TournamentDate::FindRunningOrNext(UserFirstWins, time);
        EXPECT_EQ(tell(stars.start) + " " + tell(stars.end), "4 1260 6 1260");
        EXPECT_EQ(tell(wins.start) + " " + tell(wins.end), "7 1260 3 1260");
        for (const auto& date : {stars, wins, TournamentDate::FindRunningOrNext(UserEOC, time)}) {
            EXPECT_GT(date.end, time);
            const auto next = TournamentDate::FindRunningOrNext(date.type, date.end);
            EXPECT_EQ(next.number, date.number + 1);
            EXPECT_EQ(TournamentDate::FindRunningOrNext(date.type, date.end - 1).number, date.number);
        }
    }
}

// Wins in the endless levels also count for the other tournaments. The game resets the number of these wins once a week. No other
// tournament may be running at that time.
TEST_F(TournamentFunctionsTest, EndOfContentWeekBeginsBetweenTheOtherTournaments) {
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    for (const char* zone : {"Pacific/Pago_Pago", "America/New_York", "Europe/Berlin", "Asia/Tokyo", "Pacific/Auckland"}) {
        Engine::Clock::SetLocalZone(zone);
        for (int week = 0; week < 52; ++week) {
            const std::int64_t start = TournamentDate::FindRunningOrNext(UserEOC, now + week * 7LL * 86'400'000).start;
            for (const TournamentTypes type : {UserBlueStar, UserFirstWins}) {
                const auto other = TournamentDate::FindRunningOrNext(type, start);
                EXPECT_FALSE(other.start < start && start < other.end) << zone << " " << week;
            }
        }
    }
    EXPECT_EQ(TournamentDate::FindRunningOrNext(UserEOC, now).number, 22930) << "if tournaments get other numbers, a week is rewarded twice";
}

// Players who win as many levels as in the previous tournament end up in the middle third. Players who win twice as many end up
// among the first five.
class EqualsTest : public TournamentFunctionsTest, public testing::WithParamInterface<Named<TournamentTypes>> {
protected:
    // Wins levels in the tournament. Each level scores two blue stars, or for UserFirstWins the number of attempts that it took.
    void SendWins(const std::string& identity, int winsBefore, int number, int levels) {
        constexpr int tries[] = {1, 2, 1, 4, 1, 1, 2, 3, 1, 2};
        Json all = {{"0", MakeLevel(winsBefore, GetParam(), number - 1, 0)}};
        for (int i = 1; i <= levels; ++i) {
            const int score = GetParam() == UserBlueStar ? 2 : tries[i % std::size(tries)];
            all[std::to_string(i)] = MakeLevel(1, GetParam(), number, score);
        }
        SendLevels(identity, all);
    }
};

TEST_P(EqualsTest, PlayersCompeteWithOthersOfTheirPace) {
    int number = 0;
    for (const int pace : {3, 6, 10, 15}) {
        const std::string calm = "calm " + std::to_string(pace), busy = "busy " + std::to_string(pace);
        const auto date = TournamentDate::FindRunningOrNext(GetParam(), Engine::Clock::GetUnixMilliseconds() + 8LL * 86'400'000);
        Player player;
        for (; Engine::Clock::GetUnixMilliseconds() + 86'400'000 < date.start; Engine::Clock::Advance(day)) {
            player.wins += pace;
            Send(calm, player);
            Send(busy, player);
        }
        AdvanceTo(date.start + 60'000);
        for (const std::string& identity : {calm, busy}) {
            EXPECT_EQ(Configure(identity, GetParam())["tournamentInfo"]["tournament"], date.number);
            EXPECT_TRUE(Rank(identity, GetParam())["ownEntry"].is_null());
        }
        AdvanceTo(date.end - 1000);
        const int levels = pace * static_cast<int>((date.end - date.start) / 86'400'000);
        SendWins(calm, player.wins, date.number, levels);
        SendWins(busy, player.wins, date.number, 2 * levels);
        const Json ranking = Rank(calm, GetParam());
        EXPECT_GE(ranking["topRanks"].size(), 27u);
        for (const Json& entry : ranking["topRanks"]) {
            if (GetParam() == UserBlueStar) EXPECT_EQ(entry["blueStarCount"], entry["score"]) << "in the player's profile";
        }
        EXPECT_GE(ranking["ownEntry"]["rank"], 9) << pace;
        EXPECT_LT(ranking["ownEntry"]["rank"], 20) << pace;
        EXPECT_LT(Rank(busy, GetParam())["ownEntry"]["rank"], 5) << pace;
        EXPECT_NE(number, date.number);
        number = date.number;
    }
}
INSTANTIATE_TEST_SUITE_P(In, EqualsTest, testing::Values(UserBlueStar, UserFirstWins));

TEST_F(TournamentFunctionsTest, TournamentIsRewardedOnceEvenLongAfterItsEnd) {
    const auto date = TournamentDate::FindRunningOrNext(UserBlueStar, Engine::Clock::GetUnixMilliseconds());
    Player player;
    PlayUntil(date.start + 60'000, "phone", player, 10);
    const Json running = Configure("phone", UserBlueStar);
    EXPECT_EQ(running["startTimestamp"], date.start);
    player = {.wins = player.wins + 80, .number = date.number, .score = 160};
    Send("phone", player);
    EXPECT_TRUE(GetRewards("phone").empty());

    AdvanceTo(date.end + 20LL * 86'400'000);
    Restart();
    const Json next = Configure("phone", UserBlueStar);
    EXPECT_EQ(running["tournamentInfo"]["maxLeague"], 0);
    EXPECT_EQ(next["tournamentInfo"]["league"], 1) << "the player must be promoted";
    EXPECT_EQ(next["tournamentInfo"]["maxLeague"], 1);
    EXPECT_GT(next["tournamentInfo"]["tournament"], date.number);
    const auto rewards = GetRewards("phone");
    ASSERT_EQ(rewards.size(), 1u);
    EXPECT_LT(rewards[0]["tournamentRank"], 3);
    EXPECT_GT(rewards[0]["bundle"]["goods"]["Gold"], 0);
    const Json board = Rank("phone", UserBlueStar, rewards[0]["leaderboardId"]);
    EXPECT_EQ(board["ownEntry"]["rank"], rewards[0]["tournamentRank"]);
    EXPECT_EQ(board["ownEntry"]["score"], 160);

    Ask("phone", &Lambdas::RedeemGiftCodes, {{"giftCodes", {rewards[0]["redeemCode"]}}});
    player.score = 500;   // the backend only learns this score after the end
    Send("phone", player);
    EXPECT_TRUE(GetRewards("phone").empty());
    EXPECT_EQ(Configure("phone", UserBlueStar)["tournamentInfo"]["league"], 1);
}

TEST_F(TournamentFunctionsTest, WrongDateDoesNotEndATournament) {
    const auto now = TournamentDate::FindRunningOrNext(UserEOC, Engine::Clock::GetUnixMilliseconds());
    const auto date = TournamentDate::FindRunningOrNext(UserEOC, now.end);
    AdvanceTo(date.start + 60'000);
    const int allLevels = Services::CountCityLevels();
    Send("phone", {.wins = 500, .number = date.number, .score = 1}, UserEOC, allLevels);
    Rank("phone", UserEOC);
    Engine::Clock::Advance(10 * day);
    Rank("phone", UserEOC);
    Engine::Clock::Advance(-10 * day);
    EXPECT_TRUE(GetRewards("phone").empty());

    Send("phone", {.wins = 500, .number = date.number, .score = 5000}, UserEOC, allLevels);
    AdvanceTo(date.end + 1000);
    const auto rewards = GetRewards("phone");
    ASSERT_EQ(rewards.size(), 1u);
    EXPECT_EQ(rewards[0]["tournamentRank"], 0);
}

TEST_F(TournamentFunctionsTest, WinnerAtTheEndOfContentEntersTheHallOfFame) {
    const auto date = TournamentDate::FindRunningOrNext(UserEOC, Engine::Clock::GetUnixMilliseconds());
    const int allLevels = Services::CountCityLevels();
    Player player{.wins = 500, .number = date.number, .score = 5000};
    Send("phone", player, UserEOC, allLevels);
    Rank("phone", UserEOC);
    Send("phone", player, UserEOC, allLevels);
    const Json ranking = Rank("phone", UserEOC);
    EXPECT_EQ(ranking["topRanks"].size(), 100u);
    EXPECT_EQ(ranking["ownEntry"]["rank"], 0);

    AdvanceTo(date.end + 1000);
    player.score += 100;   // the player scores these points just after the end
    Send("phone", player, UserEOC, allLevels);
    const auto rewards = GetRewards("phone");
    ASSERT_EQ(rewards.size(), 1u);
    EXPECT_GT(rewards[0]["bundle"]["goods"]["Shell"], 0);
    const Json hall = Get(Ask("phone", &Lambdas::GetHallOfFame, Json::object()));
    ASSERT_GE(hall.size(), 5u);
    EXPECT_EQ(hall[0]["profile"]["userId"], "phone");
    EXPECT_EQ(hall[0]["leaderboardId"], Configure("phone", UserEOC)["lastLeaderboardId"]);
    EXPECT_EQ(hall[0]["profile"]["wonLeaderboardIds"], Json::array({hall[0]["leaderboardId"]}));
    EXPECT_NE(hall[1]["profile"]["userId"], "phone");
}

TEST_F(TournamentFunctionsTest, RankingsIncludeThePlayersOwnRank) {
    Send("phone", {.wins = 3});
    const auto rank = [&](int zone, int type) {
        return Get(Ask("phone", &Lambdas::GetRanking, {{"zone", zone}, {"type", type}}));
    };
    const Json world = rank(0, 0), country = rank(1, 0), clubs = rank(0, 1);
    EXPECT_EQ(world["items"].size(), 100u);
    EXPECT_GT(world["ownRank"], 100);
    EXPECT_LT(country["ownRank"], world["ownRank"]);
    EXPECT_EQ(clubs["items"].size(), 100u);
    EXPECT_EQ(clubs["ownRank"], -1);

    const Json winners = Get(Ask("phone", &Lambdas::GetLevelRanking, {{"absoluteLevelIndex", 30}, {"count", 15}}));
    ASSERT_EQ(winners.size(), 15u);
    for (const Json& winner : winners) {
        EXPECT_GT(winner["maxEngagedLevel"], 30);
        EXPECT_GT(winner["score"], 0);
    }
    EXPECT_EQ(Get(Ask("phone", &Lambdas::GetLevelRanking, {{"absoluteLevelIndex", 30}, {"count", 15}})), winners);
    EXPECT_TRUE(Get(Ask("phone", &Lambdas::GetLevelRanking, {{"absoluteLevelIndex", -1}, {"count", -5}})).empty());
}

// Players in the endless levels are ranked by the number of levels that they have won there this week.
TEST_F(TournamentFunctionsTest, OwnRankMatchesTheRowInTheRanking) {
    const int week = TournamentDate::FindRunningOrNext(UserEOC, Engine::Clock::GetUnixMilliseconds()).number;
    for (const int wonThere : {0, 20, 100, 5000}) {
        for (const int playedIn : {week, week - 1}) {
            Sync("phone", 100,
                 {{"userData", {{"maxEngagedLevel", Services::CountCityLevels()},
                                {"eocWorld", {{"eocLevelIndex", wonThere}, {"eocTournamentId", playedIn}}}}},
                  {"forceOverride", true}});
            const Json ranking = Get(Ask("phone", &Lambdas::GetRanking, {{"zone", 0}, {"type", 0}}));
            const auto& items = ranking["items"];
            const auto getPlace = [](const Json& item) {
                return std::pair<int, int>(item["maxEngagedLevel"], item["eocLevelIndex"]);
            };
            EXPECT_TRUE(std::ranges::is_sorted(items, std::greater(), getPlace));
            const auto own = std::ranges::find_if(items, [](const Json& item) { return item["userId"] == "phone"; });
            if (own != items.end()) EXPECT_EQ(ranking["ownRank"], own - items.begin()) << wonThere;
            EXPECT_EQ(ranking["ownRank"] == 0, wonThere == 5000 && playedIn == week) << wonThere << " " << playedIn;
        }
    }
}

}  // namespace Corvex
