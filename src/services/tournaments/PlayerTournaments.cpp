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

// Returns true if the player has come far enough in the game for this type of tournament. `maxEngagedLevel` is the highest level
// that they have started. The "EOC" tournament is for players who have finished all cities.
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

// Returns how many points the player will probably get for each level that they win in a tournament.
double EstimatePointsPerLevel(TournamentTypes type, const SyncedPlayer& player) {
    constexpr double starsPerLevelOfBeginner = 2, pointsPerFirstWin = 6.5;   // on average
    if (type != TournamentTypes::UserBlueStar) return pointsPerFirstWin;
    // In this tournament, the stars count that the player gets for a level: one to three.
    return player.wonLevels > 0 ? static_cast<double>(player.stars) / player.wonLevels : starsPerLevelOfBeginner;
}

// Chooses opponents for the player in a tournament. They are invented players from the same league. To find some who are about as
// good, this estimates how many points the player will get. Returns the opponents' "seats", by which Crowd::GetBot() finds them.
std::vector<int> DrawOpponents(const Account& account, const TournamentDate& date, const SyncedPlayer& player) {
    const double levelsPerDay = account.CountWins(date.start - week, date.start) / 7.0;   // in the week before
    return Board::DrawOpponents(date, account.league, levelsPerDay, EstimatePointsPerLevel(date.type, player));
}

// Enters the player into a tournament. In most tournaments, they play in a "division", against a few others from their league. Only
// the tournament for players who have finished all cities ("EOC") has one ranking for everybody.
void Enter(BackendCall& call, const TournamentDate& date, const SyncedPlayer& player) {
    constexpr std::size_t maxEntries = 12;   // the last four weeks, because there are three tournaments per week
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

// After a tournament, the best players rise to the next league, and the worst ones fall to the one below. Returns the player's new
// league. `rank` starts at 0.
int GetNextLeague(const TournamentData::LeagueDefinition& definition, int league, int rank) {
    constexpr int lowest = 0, highest = static_cast<int>(Corvex::LeagueType::Diamond);
    const int place = rank + 1;
    // The game marks the places in its ranking by the same limits. If `promotionRanks` is 10, for example, only 9 players rise.
    const bool rises = place < definition.promotionRanks;
    const bool falls = place >= definition.playersPerDivision - definition.relegationRanks;
    if (rises) return std::min(league + 1, highest);
    return falls ? std::max(league - 1, lowest) : league;
}

// Saves the player's next league. Only the tournament for players who have finished all cities ("EOC") has no leagues. Instead, its
// winner is saved, because their picture and the badge of their club get a laurel wreath.
void SaveResult(BackendCall& call, const Account::TournamentEntry& entry, int rank, int nextLeague) {
    Account& account = call.account;
    const bool hasLeagues = entry.type != TournamentTypes::UserEOC;
    if (hasLeagues) {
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

// There is a weekly tournament for players who have finished all cities ("EOC"). The game shows its winners in a hall of fame. This
// returns what the game shows there about the winner. `rank` is the place of the player who gets this, from 0.
Corvex::HallOfFameEntry DescribeWinner(BackendCall& call, const Account::TournamentEntry& entry, const Board& board, int rank) {
    const std::int64_t end = TournamentDate::Get(entry.type, entry.number).end;
    Corvex::HallOfFameEntry winner{.entryTimestamp = end, .leaderboardId = GetBoardId(entry)};
    const bool hasPlayerWon = rank == 0;   // then the game uses the profile on the device
    if (!hasPlayerWon) winner.profile = Memberships(call.state).MakeEntry(board.GetPlaces().front(), 0, call.accountId);
    return winner;
}

// Called after a tournament. Puts the prize for the player's rank into their inbox, as a letter. The prize is a "bundle" of goods.
//
// If the player's last points only arrive later, their rank can change, and this is called again. Then the new prize replaces the
// earlier one, unless the player has already taken it. If there is no prize for the new rank, the player keeps the earlier one.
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
                            {"tournamentGiftRank", reward - definition.ranks.data()},   // 0 is the best gift; ranks can share it
                            {"leaderboardId", GetBoardId(entry)},
                            {"tournamentScore", entry.score},
                            {"descriptionLocTag", "inbox_tournament_" + Engine::ToName(entry.type)},
                            {"bundle", Engine::ToJson(*bundle, Engine::JsonFields::WithoutDefaults)}};
    const bool hasHallOfFame = entry.type == TournamentTypes::UserEOC;
    if (hasHallOfFame) request["hallOfFameEntry"] = Engine::ToJson(DescribeWinner(call, entry, board, rank));
    if (isReplacement) {
        earlierLetter->request = std::move(request);
    } else {
        account.letters.push_back(
            {.id = id, .redeemCode = Engine::Random::MakeGuid(), .deliveredAt = end, .request = std::move(request)});
    }
}

// Gives the player the results of a tournament that has ended: their next league, and a prize. If their phone was offline, their
// last points can arrive later. Then this runs again, and corrects both. But the player never gets two prizes.
void Settle(BackendCall& call, Account::TournamentEntry& entry) {
    entry.isSettled = true;
    const Board board(call.state, call.accountId, entry, TournamentDate::Get(entry.type, entry.number).end);
    const int rank = board.FindRank(call.accountId);
    if (rank < 0) return;   // the player has no points
    const auto data = FindTournamentDefinition(entry);
    if (!data) return;   // the game doesn't have this type of tournament any more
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
        // If the tournament is already over, the player's prize and next league were chosen by the old score. This corrects both.
        if (entry.isSettled) Settle(call, entry);
    }
}

// Finds the rules and prizes for the player's league. If the league has none of its own, uses those of any league. A "bundle"
// contains the goods that the player gets as a prize.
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
        rank.bundleId = rank.bundleIds[entry.number % rank.bundleIds.size()];   // the prizes take turns from week to week
        rank.bundleIds.clear();   // so that the game doesn't choose another one
    }
    return data;
}

namespace {

// Returns the league in which the player takes part in a tournament. Only the tournament for players who have finished all cities
// ("EOC") has no leagues. All of its players are in league 0.
int GetLeague(const BackendCall& call, const TournamentDate& date) {
    const auto* entry = FindEntry(call.account, date.type, date.number);
    if (entry) return entry->league;   // the player has entered the tournament, and their current league can be another one by now
    const bool hasLeagues = date.type != TournamentTypes::UserEOC;
    return hasLeagues ? call.account.league : 0;
}

// Tells the game which leaderboard of the previous tournament it can show. In tournaments with leagues, that is the leaderboard on
// which the player was. So there is none if they didn't take part.
void SetLastLeaderboard(TournamentData& data, const BackendCall& call, const TournamentDate& date) {
    const int previousNumber = date.number - 1;
    const bool hasLeagues = date.type != TournamentTypes::UserEOC;
    if (!hasLeagues) {   // there is one leaderboard for everybody
        data.lastLeaderboardId = GetBoardId(TournamentDate::Get(date.type, previousNumber), /*league=*/0, /*division=*/0);
    } else if (const auto* previousEntry = FindEntry(call.account, date.type, previousNumber)) {   // the player took part
        data.lastLeaderboardId = GetBoardId(*previousEntry);
    }
}

}  // namespace

// Lists the running or next tournament of each type, with everything that the game shows about it: when it takes place, the prizes
// in the player's league, and the leaderboard of the previous one.
std::vector<TournamentData> GetTournaments(const BackendCall& call) {
    const std::int64_t now = GetServerTime();
    std::vector<TournamentData> all;
    for (const TournamentTypes type : allTypes) {
        const TournamentDate date = TournamentDate::FindRunningOrNext(type, now);
        const int league = GetLeague(call, date);
        const auto definition = FindTournamentDefinition({.type = type, .number = date.number, .league = league});
        if (!definition) continue;
        TournamentData& data = all.emplace_back(*definition);
        data.tournamentInfo.tournament = date.number;
        data.tournamentInfo.league = league;
        // The best league in which the player has been. Accounts from older versions of the game have no `maxLeague` yet.
        data.tournamentInfo.maxLeague = std::max(call.account.maxLeague, call.account.league);
        data.tournamentInfo.division = GetDivision(call, type, date.number);   // the group of players in the same ranking
        data.startTimestamp = date.start;
        data.endTimestamp = date.end;
        SetLastLeaderboard(data, call, date);
    }
    return all;
}

}  // namespace Services
