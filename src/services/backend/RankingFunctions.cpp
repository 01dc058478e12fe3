#include <algorithm>
#include <tuple>

#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/records/HallOfFameEntry.h"
#include "game/config/GameConfigurationWrapper.h"
#include "services/ServerClock.h"
#include "services/backend/ClubCalls.h"
#include "services/backend/LevelScores.h"
#include "services/backend/Players.h"
#include "services/people/Nation.h"
#include "services/tournaments/Memberships.h"
#include "services/tournaments/PlayerTournaments.h"
#include "services/tournaments/Winners.h"

// Rankings of players and clubs, and the results of tournaments.
namespace Services {
namespace {

using Corvex::RankingTypes;
using Corvex::RankingZones;
using Corvex::TournamentTypes;
using Engine::Json;
using Engine::ToJson;

constexpr std::size_t maxEntries = 100;

// A player in the ranking, which is sorted by `level`, then by `festivalLevels`, then by name.
struct Standing {
    Board::Place player;
    int level = 0;
    int festivalLevels = 0;   // won this week in the Lantern Festival, which follows after the last city
    std::string name;

    auto GetKey() const { return std::tuple(-level, -festivalLevels, std::string_view(name)); }
};

// Adds the players that the game has invented ("bots") to a ranking. If `country` isn't empty, only adds those who live there.
void AddBots(const std::string& country, std::vector<Standing>& standings) {
    const std::int64_t now = GetServerTime();
    const int cityLevels = CountCityLevels();
    for (int seat = 0; seat < Crowd::Get().GetSeatCount(); ++seat) {   // each seat belongs to one bot at a time
        const Fellow bot = Crowd::Get().GetBot(seat, now);
        const bool isFromThere = country.empty() || bot.GetNation().country == country;
        const bool hasStoppedPlaying = !bot.IsActive(now);
        if (hasStoppedPlaying || !isFromThere) continue;
        standings.push_back({.player = {.bot = bot},
                             .level = std::min(bot.CountWonLevels(now) + 1, cityLevels),
                             .festivalLevels = CountFestivalLevels(bot, now),
                             .name = bot.GetName()});
    }
}

// Adds the real players to a ranking, as far as they have started a level.
void AddRealPlayers(const BackendState& state, std::vector<Standing>& standings) {
    for (const auto& [id, account] : state.accounts) {
        const SyncedPlayer progress(account);
        const bool hasPlayed = progress.maxEngagedLevel > 0;
        if (!hasPlayed) continue;
        standings.push_back({.player = {.id = id},
                             .level = progress.maxEngagedLevel,
                             .festivalLevels = progress.festivalLevels,
                             .name = Corvex::BaseProfile::ParseProfileName(progress.name)});
    }
}

// Lists the progress of all players in a country, or in the whole world if `country` is empty. The list isn't sorted yet.
std::vector<Standing> GetStandings(const BackendState& state, const std::string& country) {
    std::vector<Standing> standings;
    AddBots(country, standings);
    AddRealPlayers(state, standings);   // in any country, because the backend doesn't know where they live
    return standings;
}

// Returns how many players are ahead of this one, or -1 if the player isn't in the list.
int FindRank(const std::vector<Standing>& standings, const std::string& accountId) {
    const auto own = std::ranges::find_if(standings, [&](const Standing& each) { return each.player.id == accountId; });
    if (own == standings.end()) return -1;
    const auto isAhead = [&](const Standing& each) { return each.GetKey() < own->GetKey(); };
    return static_cast<int>(std::ranges::count_if(standings, isAhead));
}

// Makes a ranking of all players by their progress, for one country or for the whole world. The result has the best players, and
// the rank of the player who asks for it.
Json RankPlayers(const BackendCall& call, const std::string& country) {
    std::vector<Standing> standings = GetStandings(call.state, country);
    const int ownRank = FindRank(standings, call.accountId);
    const int shownCount = static_cast<int>(std::min(maxEntries, standings.size()));
    std::ranges::partial_sort(standings, standings.begin() + shownCount, std::less(), &Standing::GetKey);
    Memberships memberships(call.state);   // also adds each player's club to their entry
    Json items = Json::array();
    for (int rank = 0; rank < shownCount; ++rank) {
        items.push_back(
            ToJson<Corvex::FacebookUserProfile>(memberships.MakeEntry(standings[rank].player, rank, call.accountId)));
    }
    return {{"ownRank", ownRank}, {"items", std::move(items)}};
}

// Returns the clubs with the most stars, and the rank of the caller's club, or -1 if they have none.
Json RankClubs(const BackendCall& call) {
    auto clubs = ClubOutline::GetAll(call.state);
    std::ranges::stable_sort(clubs, std::greater(), &ClubOutline::score);
    const auto own = std::ranges::find(clubs, call.account.clubId, &ClubOutline::id);
    Json items = Json::array();
    for (std::size_t i = 0; i < std::min(maxEntries, clubs.size()); ++i) {
        auto profile = clubs[i].ToProfile(call.state);
        // ToProfile() doesn't count these hearts, because that is slow.
        profile.clubWeeklyDonations = LiveClub(call.state, clubs[i].id).CountWeeklyDonations();
        items.push_back(ToJson(profile));
    }
    return {{"ownRank", own != clubs.end() ? own - clubs.begin() : -1}, {"items", std::move(items)}};
}

const BackendFunction getRanking("GetRanking", [](BackendCall& call) -> Json {
    struct Parameters {
        RankingZones zone = RankingZones::Global;
        RankingTypes type = RankingTypes::Players;
    };
    const auto parameters = call.Read<Parameters>();
    if (parameters.type == RankingTypes::Clubs) return RankClubs(call);
    return RankPlayers(call, parameters.zone == RankingZones::Local ? GetCountry() : "");
});

// Returns up to `count` invented players who have won this level, with their scores.
const BackendFunction getLevelRanking("GetLevelRanking", [](BackendCall& call) -> Json {
    struct Parameters {
        int absoluteLevelIndex = 0, count = 0;
    };
    const auto [level, count] = call.Read<Parameters>();
    Json entries = Json::array();
    if (level < 0 || level >= CountCityLevels()) return entries;
    const auto& starScores = GetStarScores(level);
    const std::int64_t now = GetServerTime();
    // Shuffle the players in the same way each time, so that a level's ranking always has the same players.
    std::vector<std::pair<double, int>> lots;
    for (int seat = 0; seat < Crowd::Get().GetSeatCount(); ++seat)
        lots.emplace_back(Dice(0)["level ranking"][level][seat].Roll(), seat);
    std::ranges::sort(lots);
    std::vector<Board::Place> places;
    for (const auto& [lot, seat] : lots) {
        if (std::ssize(places) >= std::clamp<int>(count, 0, maxEntries)) break;
        const Fellow bot = Crowd::Get().GetBot(seat, now);
        if (bot.GetFacebookFriend() || bot.CountWonLevels(now) <= level) continue;   // friends' scores come from GetFriendsProgress
        places.push_back({.bot = bot, .score = bot.GetLevelScore(level, starScores)});
    }
    std::ranges::stable_sort(places, std::greater(), &Board::Place::score);
    Memberships memberships(call.state);
    for (const Board::Place& each : places)
        entries.push_back(ToJson(memberships.MakeEntry(each, static_cast<int>(entries.size()), call.accountId)));
    return entries;
});

// --- Tournaments

// If `leaderboardId` is empty, returns the ranking of the running tournament, or of the last tournament if none is running.
const BackendFunction getLeaderboardRanking("GetLeaderboardRanking", [](BackendCall& call) -> Json {
    struct Parameters {
        TournamentTypes tournamentType = TournamentTypes::UserBlueStar;
        std::string leaderboardId;
        int limit = 0;
    };
    const auto parameters = call.Read<Parameters>();
    const std::int64_t now = GetServerTime();
    const TournamentTypes type = parameters.tournamentType;
    int number = Corvex::TournamentData::TournamentInfo::FromLeaderboardId(parameters.leaderboardId).tournament;
    if (parameters.leaderboardId.empty()) number = TournamentDate::FindRunningOrLast(type, now).number;
    const auto isIt = [&](const auto& entry) { return entry.type == type && entry.number == number; };
    const auto entry = std::ranges::find_if(call.account.tournaments, isIt);
    const bool canEverybodySee = type == TournamentTypes::UserEOC;
    const bool tookPart = entry != call.account.tournaments.end();
    if (!tookPart && !canEverybodySee) return nullptr;
    const Account::TournamentEntry entryOfVisitor{.type = type, .number = number};
    const auto& shown = tookPart ? *entry : entryOfVisitor;

    const Board board(call.state, call.accountId, shown, now);
    Memberships memberships(call.state);
    Corvex::LeaderboardRanking ranking{.tournamentType = type};
    if (const auto definition = FindTournamentDefinition(shown)) ranking.leagueDefinition = definition->leagueDefinition;
    const auto& places = board.GetPlaces();
    const auto makeEntry = [&](int rank) {
        auto rankingEntry = memberships.MakeEntry(places[rank], rank, call.accountId);
        rankingEntry.type = type;
        rankingEntry.league = static_cast<Corvex::LeagueType>(shown.league);
        return rankingEntry;
    };
    const int limit = std::clamp<int>(parameters.limit, 1, maxEntries);
    for (int rank = 0; rank < std::min<int>(limit, std::ssize(places)); ++rank) ranking.topRanks.push_back(makeEntry(rank));
    if (const int ownRank = board.FindRank(call.accountId); ownRank >= 0) ranking.ownEntry = makeEntry(ownRank);
    return ToJson(ranking);
});

// Returns the winners of the last EOC tournaments, the latest first.
const BackendFunction getHallOfFame("GetHallOfFame", [](BackendCall& call) -> Json {
    constexpr int weeks = 12;
    Memberships memberships(call.state);
    std::vector<Corvex::HallOfFameEntry> entries;
    for (const Winner& winner : Winner::GetLast(call.state, weeks)) {
        if (winner.place.score == 0) continue;
        entries.push_back({.profile = memberships.MakeEntry(winner.place, 0, call.accountId),
                           .entryTimestamp = winner.week.end,
                           .leaderboardId = winner.GetBoardId()});
    }
    return ToJson(entries);
});

}  // namespace
}  // namespace Services
