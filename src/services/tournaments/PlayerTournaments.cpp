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

int GetDivision(const BackendCall& call, TournamentTypes type, int number) {
    return type == TournamentTypes::UserEOC ? 0 : 1 + Dice(0)[call.accountId][number].Below(900);
}

void Enter(BackendCall& call, const TournamentDate& date, const SyncedPlayer& player) {
    constexpr std::size_t maxEntries = 12;
    constexpr double pointsPerWin = 6.5;
    Account& account = call.account;
    const bool isOpenToAll = date.type == TournamentTypes::UserEOC;
    Account::TournamentEntry entry{.type = date.type,
                                   .number = date.number,
                                   .league = isOpenToAll ? 0 : account.league,
                                   .division = GetDivision(call, date.type, date.number)};
    if (!isOpenToAll) {
        const double stars = player.wonLevels > 0 ? static_cast<double>(player.stars) / player.wonLevels : 2;
        const double points = date.type == TournamentTypes::UserBlueStar ? stars : pointsPerWin;
        entry.seats =
            Board::DrawDivision(date, account.league, account.CountWins(date.start - week, date.start) / 7.0, points);
    }
    if (account.tournaments.size() >= maxEntries) account.tournaments.erase(account.tournaments.begin());
    account.tournaments.push_back(std::move(entry));
}

// Uses the same limits as the game does when it marks ranks for promotion and relegation. The game's ranks start at 1,
// but `rank` starts at 0.
int GetNextLeague(const TournamentData::LeagueDefinition& definition, int league, int rank) {
    constexpr int highest = static_cast<int>(Corvex::LeagueType::Diamond);
    const int number = rank + 1;
    if (number < definition.promotionRanks) return std::min(league + 1, highest);
    if (number >= definition.playersPerDivision - definition.relegationRanks) return std::max(league - 1, 0);
    return league;
}

// Saves the player's next league. EOC tournaments have no leagues. For them, this only saves whether the player has won.
void NotePlace(BackendCall& call, const Account::TournamentEntry& entry, int rank, int nextLeague) {
    Account& account = call.account;
    if (entry.type != TournamentTypes::UserEOC) {
        account.league = nextLeague;
        account.maxLeague = std::max(account.maxLeague, account.league);
        return;
    }
    if (rank > 0) return;
    // The leaderboard may already be in the list, because late scores settle a tournament again.
    const auto note = [&](std::vector<std::string>& boards) {
        if (std::ranges::find(boards, GetBoardId(entry)) == boards.end()) boards.push_back(GetBoardId(entry));
    };
    note(account.wonLeaderboardIds);
    if (!account.clubId.empty()) note(call.state.clubs[account.clubId].wonLeaderboardIds);
}

void SendPrize(BackendCall& call, const Account::TournamentEntry& entry, const TournamentData::LeagueDefinition& definition,
               const Board& board, int rank) {
    Account& account = call.account;
    const std::int64_t end = TournamentDate::Get(entry.type, entry.number).end;
    const auto* reward = definition.GetRankData(rank);
    const auto bundle = reward ? GetDocument().GetBundleById(reward->bundleId) : std::nullopt;
    const std::string id = GetPrizeId(entry);
    const auto known = std::ranges::find(account.letters, id, &Account::Letter::id);
    if (!bundle || (known != account.letters.end() && known->isRedeemed)) return;
    Engine::Json request = {{"type", "Tournament"},
                            {"tournamentType", entry.type},
                            {"tournamentId", entry.number},
                            {"tournamentRank", rank},
                            {"tournamentGiftRank", reward - definition.ranks.data()},
                            {"leaderboardId", GetBoardId(entry)},
                            {"tournamentScore", entry.score},
                            {"descriptionLocTag", "inbox_tournament_" + Engine::ToName(entry.type)},
                            {"bundle", Engine::ToJson(*bundle, Engine::JsonFields::WithoutDefaults)}};
    if (entry.type == TournamentTypes::UserEOC) {
        Corvex::HallOfFameEntry winner{.entryTimestamp = end, .leaderboardId = GetBoardId(entry)};
        if (rank > 0) winner.profile = Memberships(call.state).MakeEntry(board.GetPlaces().front(), 0, call.accountId);
        request["hallOfFameEntry"] = Engine::ToJson(winner);
    }
    if (known != account.letters.end()) {
        known->request = std::move(request);
    } else {
        account.letters.push_back(
            {.id = id, .redeemCode = Engine::Random::MakeGuid(), .from = end, .request = std::move(request)});
    }
}

void Settle(BackendCall& call, Account::TournamentEntry& entry) {
    entry.isSettled = true;
    const Board board(call.state, call.accountId, entry, TournamentDate::Get(entry.type, entry.number).end);
    const int rank = board.FindRank(call.accountId);
    if (rank < 0) return;
    const auto data = FindTournamentDefinition(entry);
    if (!data) return;
    NotePlace(call, entry, rank, GetNextLeague(data->leagueDefinition, entry.league, rank));
    SendPrize(call, entry, data->leagueDefinition, board, rank);
}

}  // namespace

std::string GetBoardId(const Account::TournamentEntry& entry) {
    return GetBoardId(TournamentDate{entry.type, entry.number}, entry.league, entry.division);
}

std::string GetPrizeId(const Account::TournamentEntry& entry) { return "tournament " + GetBoardId(entry); }

void CatchUpWithTournaments(BackendCall& call) {
    const std::int64_t now = GetServerTime();
    for (std::size_t i = 0; i < call.account.tournaments.size(); ++i) {
        auto& entry = call.account.tournaments[i];
        if (!entry.isSettled && TournamentDate::Get(entry.type, entry.number).end <= now) Settle(call, entry);
    }
    std::optional<SyncedPlayer> player;
    for (const TournamentTypes type : allTypes) {
        const TournamentDate date = TournamentDate::FindNext(type, now);
        if (!date.IsRunning(now) || FindEntry(call.account, type, date.number)) continue;
        if (!player) player.emplace(call.account);
        if (MayPlay(type, *player)) Enter(call, date, *player);
    }
}

void CountTournamentScores(BackendCall& call) {
    const SyncedPlayer player(call.account);
    for (std::size_t i = 0; i < call.account.tournaments.size(); ++i) {
        auto& entry = call.account.tournaments[i];
        const int score = player.GetScore(entry.type, entry.number);
        if (score <= entry.score) continue;
        entry.score = score;
        if (entry.isSettled) Settle(call, entry);
    }
}

std::optional<TournamentData> FindTournamentDefinition(const Account::TournamentEntry& entry) {
    static const auto definitions = Engine::FromJson<std::vector<TournamentData>>(
        Corvex::Encryption::GetCheckedJsonData("gameConfiguration").value().value("tournaments", Engine::Json::array()));
    const auto isOfKind = [&](const TournamentData& data) { return data.tournamentInfo.type == entry.type; };
    const auto isIt = [&](const TournamentData& data) {
        return isOfKind(data) && data.leagueDefinition.leagueId == entry.league;
    };
    auto found = std::ranges::find_if(definitions, isIt);
    if (found == definitions.end()) found = std::ranges::find_if(definitions, isOfKind);
    if (found == definitions.end()) return {};
    TournamentData data = *found;
    for (auto& rank : data.leagueDefinition.ranks) {
        if (rank.bundleIds.empty()) continue;
        rank.bundleId = rank.bundleIds[entry.number % rank.bundleIds.size()];
        rank.bundleIds.clear();
    }
    return data;
}

std::vector<TournamentData> GetTournaments(const BackendCall& call) {
    const std::int64_t now = GetServerTime();
    std::vector<TournamentData> all;
    for (const TournamentTypes type : allTypes) {
        const TournamentDate date = TournamentDate::FindNext(type, now);
        const auto* entry = FindEntry(call.account, type, date.number);
        const int league = entry ? entry->league : type == TournamentTypes::UserEOC ? 0 : call.account.league;
        const auto definition = FindTournamentDefinition({.type = type, .number = date.number, .league = league});
        if (!definition) continue;
        TournamentData& data = all.emplace_back(*definition);
        data.tournamentInfo.tournament = date.number;
        data.tournamentInfo.league = league;
        data.tournamentInfo.maxLeague = std::max(call.account.maxLeague, call.account.league);
        data.tournamentInfo.division = GetDivision(call, type, date.number);
        data.startTimestamp = date.start;
        data.endTimestamp = date.end;
        const auto* last = FindEntry(call.account, type, date.number - 1);
        if (type == TournamentTypes::UserEOC) {
            data.lastLeaderboardId = GetBoardId(TournamentDate::Get(type, date.number - 1), 0, 0);
        } else if (last) {
            data.lastLeaderboardId = GetBoardId(*last);
        }
    }
    return all;
}

}  // namespace Services
