#include "services/tournaments/Winners.h"

#include <map>

#include "game/config/liveops/TournamentData.h"
#include "services/ServerClock.h"
#include "services/backend/Players.h"

namespace Services {

using Corvex::TournamentTypes;

namespace {

struct Best {
    int seat = -1, score = 0;
};

// Returns the invented player with the highest score of a week. Results are cached.
const Best& FindBest(const TournamentDate& week) {
    static std::map<int, Best> cache;
    const auto [best, isNew] = cache.try_emplace(week.number);
    if (!isNew) return best->second;
    const Crowd& crowd = Crowd::Get();
    for (const int seat : crowd.GetBusiestSeats()) {
        const int score = Board::GetFinalScore(crowd.GetFellow(seat, week.start), week);
        if (score > best->second.score) best->second = {seat, score};
    }
    return best->second;
}

}  // namespace

std::string GetBoardId(const TournamentDate& date, int league, int division) {
    using Corvex::SharedLeagueTypes;
    const auto shared =
        date.type == TournamentTypes::UserEOC ? SharedLeagueTypes::UserEOC : SharedLeagueTypes::UserLeagues;
    return Corvex::TournamentData::TournamentInfo{
        .sharedLeague = shared, .type = date.type, .tournament = date.number, .league = league, .division = division}
        .GetLeaderboardId();
}

std::string Winner::GetBoardId() const { return Services::GetBoardId(week, 0, 0); }

std::vector<Winner> Winner::GetLast(const BackendState& state, int weeks) {
    std::vector<Winner> winners;
    const int running = TournamentDate::FindNext(TournamentTypes::UserEOC, GetServerTime()).number;
    for (int number = running - 1; number >= running - weeks; --number) {
        const TournamentDate week = TournamentDate::Get(TournamentTypes::UserEOC, number);
        const Best& best = FindBest(week);
        Winner& winner = winners.emplace_back(Winner{.week = week});
        if (best.seat >= 0)
            winner.place = {.fellow = Crowd::Get().GetFellow(best.seat, week.start), .score = best.score};
        for (const auto& [id, account] : state.accounts) {
            const int score = Board::GetScore(state, id, week);
            if (score > 0 && score >= winner.place.score) winner.place = {.id = id, .score = score};
        }
    }
    return winners;
}

std::string Winner::FindClub(const BackendState& state, const Board::Place& place) {
    if (!place.fellow) {
        const auto account = state.accounts.find(place.id);
        return account != state.accounts.end() ? account->second.clubId : "";
    }
    const Crowd::Club* club = Crowd::Get().GetClubOf(*place.fellow);
    return club ? club->id : "";
}

}  // namespace Services
