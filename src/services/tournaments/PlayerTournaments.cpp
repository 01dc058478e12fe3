#include "services/tournaments/PlayerTournaments.h"

#include <algorithm>

#include "engine/core/Random.h"
#include "game/backend/records/HallOfFameEntry.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/documents/Encryption.h"
#include "services/Durations.h"
#include "services/ServerClock.h"
#include "services/backend/Players.h"
#include "services/tournaments/Memberships.h"
#include "services/tournaments/Winners.h"

namespace Services {

using Corvex::TournamentData;
using Corvex::TournamentTypes;

namespace {

constexpr TournamentTypes allTypes[] = {TournamentTypes::UserBlueStar, TournamentTypes::UserFirstWins,
                                        TournamentTypes::UserEOC};

// Returns true if the player has come far enough in the game for this type of tournament.
bool MayPlay(TournamentTypes type, const SyncedPlayer& player) {
    const auto& ui = GetDocument().ui;
    switch (type) {
        case TournamentTypes::UserBlueStar:
            return player.maxEngagedLevel >= ui.blueStarTournaments.minLevel;
        case TournamentTypes::UserFirstWins:
            return player.maxEngagedLevel >= ui.firstWinsTournaments.minLevel;
        case TournamentTypes::UserEOC:
            return player.wonLevels >= CountCityLevels();
    }
    return false;
}

Account::TournamentEntry* FindEntry(Account& account, TournamentTypes type, int number) {
    const auto isIt = [=](const auto& entry) { return entry.type == type && entry.number == number; };
    const auto found = std::ranges::find_if(account.tournaments, isIt);
    return found != account.tournaments.end() ? &*found : nullptr;
}

// Returns the number of the player's division. It looks random, but is always the same for this player and tournament.
int GetDivision(const BackendCall& call, TournamentTypes type, int number) {
    return type == TournamentTypes::UserEOC ? 0 : 1 + Dice(0)[call.accountId][number].Below(900);
}

// Chooses opponents for the player in a tournament: invented players from the same league who will probably get about as many
// points. Returns their seats, by which Crowd::GetBot() finds them.
std::vector<int> DrawOpponents(const Account& account, const TournamentDate& date, const SyncedPlayer& player) {
    // Estimate how many points the player will get. One tournament counts stars. The other one gives points for first wins.
    constexpr double starsPerLevelOfBeginner = 2, pointsPerFirstWin = 6.5;   // on average
    const double starsPerLevel =
        player.wonLevels > 0 ? static_cast<double>(player.stars) / player.wonLevels : starsPerLevelOfBeginner;
    const double pointsPerLevel = date.type == TournamentTypes::UserBlueStar ? starsPerLevel : pointsPerFirstWin;
    const double levelsPerDay = account.CountWins(date.start - week, date.start) / 7.0;
    return Board::DrawOpponents(date, account.league, levelsPerDay, pointsPerLevel);
}

// Enters the player into a tournament. In most tournaments, they play against a few others from their league. Only the tournament
// for players who have finished all cities ("EOC") has one ranking for everybody.
void Enter(BackendCall& call, const TournamentDate& date, const SyncedPlayer& player) {
    constexpr std::size_t maxEntries = 12;
    Account& account = call.account;
    Account::TournamentEntry entry{.type = date.type, .number = date.number};
    const bool hasLeagues = date.type != TournamentTypes::UserEOC;
    if (hasLeagues) {
        entry.league = account.league;
        entry.division = GetDivision(call, date.type, date.number);
        entry.seats = DrawOpponents(account, date, player);
    }
    if (account.tournaments.size() >= maxEntries) account.tournaments.erase(account.tournaments.begin());
    account.tournaments.push_back(std::move(entry));
}

// Returns the league in which the player goes on after a tournament. Uses the same limits as the game does when it marks ranks for
// promotion and relegation: if `promotionRanks` is 10, only the ranks 1 to 9 are promoted. `rank` starts at 0.
int GetNextLeague(const TournamentData::LeagueDefinition& definition, int league, int rank) {
    constexpr int highest = static_cast<int>(Corvex::LeagueType::Diamond);
    const int number = rank + 1;
    if (number < definition.promotionRanks) return std::min(league + 1, highest);
    if (number >= definition.playersPerDivision - definition.relegationRanks) return std::max(league - 1, 0);
    return league;
}

// Saves the player's next league. EOC tournaments have no leagues. For them, this only saves whether the player has won.
void SaveResult(BackendCall& call, const Account::TournamentEntry& entry, int rank, int nextLeague) {
    Account& account = call.account;
    if (entry.type != TournamentTypes::UserEOC) {
        account.league = nextLeague;
        account.maxLeague = std::max(account.maxLeague, account.league);
        return;
    }
    const bool hasWon = rank == 0;
    if (!hasWon) return;
    // The leaderboard may already be in the list, because late scores settle a tournament again.
    const auto addToWon = [&](std::vector<std::string>& boards) {
        if (std::ranges::find(boards, GetBoardId(entry)) == boards.end()) boards.push_back(GetBoardId(entry));
    };
    addToWon(account.wonLeaderboardIds);
    if (!account.clubId.empty()) addToWon(call.state.clubs[account.clubId].wonLeaderboardIds);
}

// Puts the prize for the player's rank into their inbox. If a late score has changed the rank, the new prize replaces the earlier
// one, unless the player has already taken it. If the new rank has no prize, the player keeps the earlier one.
void SendPrize(BackendCall& call, const Account::TournamentEntry& entry, const TournamentData::LeagueDefinition& definition,
               const Board& board, int rank) {
    Account& account = call.account;
    const std::int64_t end = TournamentDate::Get(entry.type, entry.number).end;
    const auto* reward = definition.GetRankData(rank);
    const auto bundle = reward ? GetDocument().GetBundleById(reward->bundleId) : std::nullopt;
    const std::string id = GetPrizeId(entry);
    const auto earlierLetter = std::ranges::find(account.letters, id, &Account::Letter::id);
    const bool isReplacement = earlierLetter != account.letters.end();
    if (!bundle || (isReplacement && earlierLetter->isRedeemed)) return;
    Engine::Json request = {{"type", "Tournament"},
                            {"tournamentType", entry.type},
                            {"tournamentId", entry.number},
                            {"tournamentRank", rank},
                            {"tournamentGiftRank", reward - definition.ranks.data()},   // 0 is the best gift
                            {"leaderboardId", GetBoardId(entry)},
                            {"tournamentScore", entry.score},
                            {"descriptionLocTag", "inbox_tournament_" + Engine::ToName(entry.type)},
                            {"bundle", Engine::ToJson(*bundle, Engine::JsonFields::WithoutDefaults)}};
    // The winners of the weekly "EOC" tournament, which is for players who have finished all cities, are shown in the hall of fame.
    // So all participants get the winner's profile, too.
    if (entry.type == TournamentTypes::UserEOC) {
        Corvex::HallOfFameEntry winner{.entryTimestamp = end, .leaderboardId = GetBoardId(entry)};
        const bool hasPlayerWon = rank == 0;   // then the game uses the profile on the device
        if (!hasPlayerWon) winner.profile = Memberships(call.state).MakeEntry(board.GetPlaces().front(), 0, call.accountId);
        request["hallOfFameEntry"] = Engine::ToJson(winner);
    }
    if (isReplacement) {
        earlierLetter->request = std::move(request);
    } else {
        account.letters.push_back(
            {.id = id, .redeemCode = Engine::Random::MakeGuid(), .deliveredAt = end, .request = std::move(request)});
    }
}

// Gives the player the results of a tournament that has ended: the next league, and a prize. If the player's last score only
// arrives after that, this runs again and corrects both. A prize that the player has already taken isn't replaced.
void Settle(BackendCall& call, Account::TournamentEntry& entry) {
    entry.isSettled = true;
    const Board board(call.state, call.accountId, entry, TournamentDate::Get(entry.type, entry.number).end);
    const int rank = board.FindRank(call.accountId);
    if (rank < 0) return;   // the player has no score
    const auto data = FindTournamentDefinition(entry);
    if (!data) return;
    SaveResult(call, entry, rank, GetNextLeague(data->leagueDefinition, entry.league, rank));
    SendPrize(call, entry, data->leagueDefinition, board, rank);
}

}  // namespace

std::string GetBoardId(const Account::TournamentEntry& entry) {
    return GetBoardId(TournamentDate{entry.type, entry.number}, entry.league, entry.division);
}

std::string GetPrizeId(const Account::TournamentEntry& entry) { return "tournament " + GetBoardId(entry); }

// Gives the player the results of tournaments that have ended, and enters them into those that are running. Runs before each call
// to the backend, because the backend does nothing between calls.
void CatchUpWithTournaments(BackendCall& call) {
    const std::int64_t now = GetServerTime();
    for (auto& entry : call.account.tournaments) {
        const bool hasEnded = TournamentDate::Get(entry.type, entry.number).end <= now;
        if (hasEnded && !entry.isSettled) Settle(call, entry);
    }
    std::optional<SyncedPlayer> player;   // only read if it is needed, because that is slow
    for (const TournamentTypes type : allTypes) {
        const TournamentDate date = TournamentDate::FindRunningOrNext(type, now);
        if (!date.IsRunning(now) || FindEntry(call.account, type, date.number)) continue;
        if (!player) player.emplace(call.account);
        if (MayPlay(type, *player)) Enter(call, date, *player);
    }
}

// Updates the player's scores in tournaments. Runs when a device has synced, because the player's state contains these scores.
void CountTournamentScores(BackendCall& call) {
    const SyncedPlayer player(call.account);
    for (auto& entry : call.account.tournaments) {
        const int score = player.GetScore(entry.type, entry.number);
        if (score <= entry.score) continue;
        entry.score = score;
        if (entry.isSettled) Settle(call, entry);   // again, because the score arrived late
    }
}

// Finds the rules and rewards for the player's league. If the league has none of its own, uses those of any league.
std::optional<TournamentData> FindTournamentDefinition(const Account::TournamentEntry& entry) {
    static const auto definitions = Engine::FromJson<std::vector<TournamentData>>(
        Corvex::Encryption::GetCheckedJsonData("gameConfiguration").value().value("tournaments", Engine::Json::array()));
    const auto isOfType = [&](const TournamentData& data) { return data.tournamentInfo.type == entry.type; };
    const auto isForLeague = [&](const TournamentData& data) {
        return isOfType(data) && data.leagueDefinition.leagueId == entry.league;
    };
    auto found = std::ranges::find_if(definitions, isForLeague);
    if (found == definitions.end()) found = std::ranges::find_if(definitions, isOfType);
    if (found == definitions.end()) return {};
    TournamentData data = *found;
    for (auto& rank : data.leagueDefinition.ranks) {
        if (rank.bundleIds.empty()) continue;
        rank.bundleId = rank.bundleIds[entry.number % rank.bundleIds.size()];   // the rewards change from week to week
        rank.bundleIds.clear();
    }
    return data;
}

// Lists the running or next tournament of each type, with the player's league and prizes. There are no leagues in the "EOC"
// tournament, which is for players who have finished all cities.
std::vector<TournamentData> GetTournaments(const BackendCall& call) {
    const std::int64_t now = GetServerTime();
    std::vector<TournamentData> all;
    for (const TournamentTypes type : allTypes) {
        const TournamentDate date = TournamentDate::FindRunningOrNext(type, now);
        const bool hasLeagues = type != TournamentTypes::UserEOC;
        const auto* entry = FindEntry(call.account, type, date.number);   // null if the player hasn't entered it yet
        const int currentLeague = hasLeagues ? call.account.league : 0;
        const int league = entry ? entry->league : currentLeague;
        const auto definition = FindTournamentDefinition({.type = type, .number = date.number, .league = league});
        if (!definition) continue;
        TournamentData& data = all.emplace_back(*definition);
        data.tournamentInfo.tournament = date.number;
        data.tournamentInfo.league = league;
        // Accounts from older versions of the game have no `maxLeague` yet.
        data.tournamentInfo.maxLeague = std::max(call.account.maxLeague, call.account.league);
        data.tournamentInfo.division = GetDivision(call, type, date.number);
        data.startTimestamp = date.start;
        data.endTimestamp = date.end;
        const auto* previousEntry = FindEntry(call.account, type, date.number - 1);
        if (!hasLeagues) {   // there is one leaderboard, which everybody can see
            data.lastLeaderboardId = GetBoardId(TournamentDate::Get(type, date.number - 1), /*league=*/0, /*division=*/0);
        } else if (previousEntry) {   // only participants can see the leaderboard of their league
            data.lastLeaderboardId = GetBoardId(*previousEntry);
        }
    }
    return all;
}

}  // namespace Services
