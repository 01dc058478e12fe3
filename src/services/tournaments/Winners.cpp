#include "services/tournaments/Winners.h"

#include <map>

#include "game/config/liveops/TournamentData.h"
#include "services/ServerClock.h"
#include "services/backend/Players.h"

namespace Services {

using Corvex::TournamentTypes;

namespace {

// In tournaments, real players compete with invented ones, the "bots". Returns the bot with the highest score in a weekly
// tournament. If none of them took part, the result has no `bot`.
const Board::Place& FindBestBot(const TournamentDate& week) {
    static std::map<int, Board::Place> cache;   // by number of the tournament, because the search is slow
    const auto [entry, isNew] = cache.try_emplace(week.number);
    Board::Place& best = entry->second;
    if (!isNew) return best;
    const Crowd& crowd = Crowd::Get();
    // A seat is a place for one bot after another. Only bots in the busiest seats win enough levels for the highest score.
    for (const int seat : crowd.GetBusiestSeats()) {
        const Fellow bot = crowd.GetBot(seat, week.start);
        const int score = Board::GetFinalScore(bot, week);
        if (score > best.score) best = {.bot = bot, .score = score};
    }
    return best;
}

}  // namespace

// Returns the id of a leaderboard, which consists of these values. A division is a group of players in a league. A player is in the
// same league in all types of tournaments, except the one for players who have finished all cities ("EOC"). It has no leagues.
std::string GetBoardId(const TournamentDate& date, int league, int division) {
    using Corvex::SharedLeagueTypes;
    const bool hasLeagues = date.type != TournamentTypes::UserEOC;
    return Corvex::TournamentData::TournamentInfo{
        .sharedLeague = hasLeagues ? SharedLeagueTypes::UserLeagues : SharedLeagueTypes::UserEOC,
        .type = date.type,
        .tournament = date.number,
        .league = league,
        .division = division}
        .GetLeaderboardId();
}

std::string Winner::GetBoardId() const { return Services::GetBoardId(week, /*league=*/0, /*division=*/0); }

// Returns the winners of the last weekly tournaments that have ended. These "EOC" tournaments are for players who have finished all
// cities. Real players win against invented ones with the same score.
std::vector<Winner> Winner::GetLast(const BackendState& state, int weeks) {
    std::vector<Winner> winners;
    const int runningNumber = TournamentDate::FindRunningOrNext(TournamentTypes::UserEOC, GetServerTime()).number;
    for (int number = runningNumber - 1; number >= runningNumber - weeks; --number) {
        const TournamentDate week = TournamentDate::Get(TournamentTypes::UserEOC, number);
        Winner& winner = winners.emplace_back(Winner{.week = week, .place = FindBestBot(week)});
        for (const auto& [id, account] : state.accounts) {
            const int score = Board::GetScore(state, id, week);
            if (score > 0 && score >= winner.place.score) winner.place = {.id = id, .score = score};
        }
    }
    return winners;
}

// Returns the id of the winner's club, or an empty text if they have none.
std::string Winner::FindClub(const BackendState& state, const Board::Place& place) {
    const bool isRealPlayer = !place.bot;
    if (isRealPlayer) {
        const auto account = state.accounts.find(place.id);
        return account != state.accounts.end() ? account->second.clubId : "";
    }
    // Invented players join their club when they reach a certain level. The winner has done that, because they have won all levels.
    const Crowd::Club* club = Crowd::Get().GetClubOf(*place.bot);
    return club ? club->id : "";
}

}  // namespace Services
