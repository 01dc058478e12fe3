#include "services/tournaments/Board.h"

#include <algorithm>
#include <cmath>

#include "game/config/GameConfigurationWrapper.h"
#include "services/Durations.h"
#include "services/backend/Players.h"

namespace Services {

using Corvex::TournamentTypes;

namespace {

// An invented player who can be an opponent of a real player in a tournament.
struct Candidate {
    int seat, score;
    bool isAlike;   // in the previous week, this candidate won between half and twice as many levels as the real player
};

// Lists the invented players from the real player's league who will have points at the end of a tournament. `pace` is the number of
// levels that the real player wins per day.
std::vector<Candidate> FindCandidates(const TournamentDate& date, int league, double pace) {
    std::vector<Candidate> candidates;
    const Crowd& crowd = Crowd::Get();
    for (int seat = 0; seat < crowd.GetSeatCount(); ++seat) {
        const Fellow bot = crowd.GetBot(seat, date.start);   // a seat is a place for one invented player after another
        if (!bot.IsActive(date.end) || Board::GetLeague(bot, date.start) != league) continue;
        const int score = Board::GetScore(bot, date, date.end);
        const double paceBefore = bot.CountWonLevels(date.start - week, date.start) / 7.0;
        const bool isAlike = 0.5 * pace < paceBefore && paceBefore < 2 * pace;
        if (score > 0) candidates.push_back({seat, score, isAlike});
    }
    return candidates;
}

}  // namespace

// Invented players begin in the lowest league. Every two weeks, they rise by one, until they reach their personal limit.
int Board::GetLeague(const Fellow& bot, std::int64_t time) {
    constexpr int leagues = 5;
    const auto promotions = std::max<std::int64_t>(0, time - bot.GetStartedAt()) / (2 * week);
    const int highestLeague = bot.GetDice()["league"].Below(leagues);
    return static_cast<int>(std::min<std::int64_t>(promotions, highestLeague));
}

// Estimates the score that an invented player has at `time`, from the levels that they have won since the tournament started. What
// counts depends on the type of the tournament.
int Board::GetScore(const Fellow& bot, const TournamentDate& date, std::int64_t time) {
    const int levels = bot.CountWonLevels(date.start, std::clamp(time, date.start, date.end));
    switch (date.type) {
        case TournamentTypes::UserBlueStar:
            return bot.CountStars(levels);
        case TournamentTypes::UserFirstWins: {   // the first win in a level gives more points after fewer attempts
            const double pointsPerLevel = 4.5 + 4 * bot.GetSkill();
            return static_cast<int>(std::lround(levels * pointsPerLevel));
        }
        case TournamentTypes::UserEOC: {   // each star is one point, or two if the player has never lost the level
            const double pointsPerStar = 1.2 + 0.6 * bot.GetSkill();
            return static_cast<int>(std::lround(bot.CountStars(levels) * pointsPerStar));
        }
    }
    return 0;
}

// Creates the ranking of a tournament at a certain time. Players compete with invented players, the "bots". In most tournaments,
// these were chosen when the player entered the tournament. Only the "EOC" tournament, for players who have finished all cities,
// has one ranking for everybody.
//
// `entry.seats` are the seats of the chosen bots. A seat is a place for one bot after another. So GetBot() also needs a time.
Board::Board(const BackendState& state, const std::string& accountId, const Account::TournamentEntry& entry,
             std::int64_t time) {
    const TournamentDate date = TournamentDate::Get(entry.type, entry.number);
    if (entry.type == TournamentTypes::UserEOC) {
        AddEverybody(state, date, time);
    } else {
        for (const int seat : entry.seats) AddBot(Crowd::Get().GetBot(seat, date.start), date, time);
        if (entry.score > 0) places.push_back({.id = accountId, .score = entry.score});
    }
    // Real players come before bots with the same score.
    std::ranges::stable_sort(places, [](const Place& a, const Place& b) {
        return a.score != b.score ? a.score > b.score : !a.bot && b.bot;
    });
}

// Adds an invented player to the ranking, unless they have no points yet.
void Board::AddBot(const Fellow& bot, const TournamentDate& date, std::int64_t time) {
    if (const int score = GetScore(bot, date, time)) places.push_back({.bot = bot, .score = score});
}

// Adds all participants of an "EOC" tournament to the ranking. It is for all players who had finished all cities when it started.
// Most of them are invented players, the "bots". Each has a "seat", which is a place for one bot after another.
void Board::AddEverybody(const BackendState& state, const TournamentDate& date, std::int64_t time) {
    const int cityLevels = CountCityLevels();
    for (int seat = 0; seat < Crowd::Get().GetSeatCount(); ++seat) {
        const Fellow bot = Crowd::Get().GetBot(seat, date.start);
        const bool takesPart = bot.IsActive(date.start) && bot.CountWonLevels(date.start) >= cityLevels;
        if (takesPart) AddBot(bot, date, time);
    }
    for (const auto& [id, account] : state.accounts) {   // real players
        const int score = GetScore(state, id, date);   // 0 if they don't take part
        if (score > 0) places.push_back({.id = id, .score = score});
    }
}

int Board::FindRank(const std::string& accountId) const {
    const auto found = std::ranges::find(places, accountId, &Place::id);
    return found != places.end() ? static_cast<int>(found - places.begin()) : -1;
}

// Returns a real player's score in a tournament, or 0 if they didn't take part.
int Board::GetScore(const BackendState& state, const std::string& accountId, const TournamentDate& date) {
    const auto account = state.accounts.find(accountId);
    if (account == state.accounts.end()) return 0;
    const auto isIt = [&](const auto& entry) { return entry.type == date.type && entry.number == date.number; };
    const auto entry = std::ranges::find_if(account->second.tournaments, isIt);
    return entry != account->second.tournaments.end() ? entry->score : 0;
}

int Board::GetFinalScore(const Fellow& bot, const TournamentDate& week) {
    const bool tookPart = bot.IsActive(week.start) && bot.CountWonLevels(week.start) >= CountCityLevels();
    return tookPart ? GetScore(bot, week, week.end) : 0;
}

// Returns the scores of all participants in a finished EOC tournament, the best first. The scores of invented players are cached,
// because they don't change any more.
std::vector<int> Board::GetFinalScores(const BackendState& state, const TournamentDate& week) {
    static std::map<int, std::vector<int>> cache;   // by number of the tournament
    const auto [cached, isNew] = cache.try_emplace(week.number);
    if (isNew) {
        for (int seat = 0; seat < Crowd::Get().GetSeatCount(); ++seat) {
            const int score = GetFinalScore(Crowd::Get().GetBot(seat, week.start), week);
            if (score > 0) cached->second.push_back(score);
        }
    }
    std::vector<int> scores = cached->second;
    for (const auto& [id, account] : state.accounts) {
        if (const int score = GetScore(state, id, week)) scores.push_back(score);
    }
    std::ranges::sort(scores, std::greater());
    return scores;
}

// Chooses the invented players against whom a real player competes in a tournament. All scores of invented players are known in
// advance. We also know which score to expect from the player, if they play as much as in the week before (`levelsPerDay`). The
// opponents are chosen so that this score leads to the middle of the ranking. Players who play twice as much get one of the first
// places.
//
// Returns the opponents' "seats", by which Crowd::GetBot() finds them.
std::vector<int> Board::DrawOpponents(const TournamentDate& date, int league, double levelsPerDay, double pointsPerLevel) {
    // The scores of the opponents, relative to the player's expected score.
    constexpr double scoreFactors[] = {2.5,  2.3,  2.15, 1.8,  1.7,  1.6,  1.5,  1.42, 1.34, 1.27,
                                       1.2,  1.14, 1.08, 1.03, 0.97, 0.92, 0.87, 0.82, 0.77, 0.7,
                                       0.63, 0.56, 0.48, 0.4,  0.32, 0.24, 0.18, 0.14, 0.1};
    constexpr double minLevelsPerDay = 2;   // for players who have hardly played in the week before
    const double pace = std::max(levelsPerDay, minLevelsPerDay);
    const double expectedScore = pace * static_cast<double>(date.end - date.start) / day * pointsPerLevel;
    std::vector<Candidate> candidates = FindCandidates(date, league, pace);
    std::vector<int> seats;
    for (const double scoreFactor : scoreFactors) {
        if (candidates.empty()) break;
        // Prefer candidates who play about as much as the player, unless another one's score fits much better.
        const auto best = std::ranges::min_element(candidates, {}, [=](const Candidate& each) {
            return std::abs(each.score - scoreFactor * expectedScore) + (each.isAlike ? 0 : 0.1 * expectedScore);
        });
        seats.push_back(best->seat);
        candidates.erase(best);
    }
    return seats;
}

}  // namespace Services
