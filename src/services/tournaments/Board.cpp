#include "services/tournaments/Board.h"

#include <algorithm>
#include <cmath>

#include "game/config/GameConfigurationWrapper.h"
#include "services/Durations.h"
#include "services/backend/Players.h"

namespace Services {

using Corvex::TournamentTypes;

// Invented players begin in the lowest league. Every two weeks, they rise by one, until they reach their personal limit.
int Board::GetLeague(const Fellow& bot, std::int64_t time) {
    constexpr int leagues = 5;
    const auto promotions = std::max<std::int64_t>(0, time - bot.GetStartedAt()) / (2 * week);
    const int highestLeague = bot.GetDice()["league"].Below(leagues);
    return static_cast<int>(std::min<std::int64_t>(promotions, highestLeague));
}

// Estimates the score that an invented player has at `time`, from the levels that they have won since the tournament started.
// Skilled players get more points per level.
int Board::GetScore(const Fellow& bot, const TournamentDate& date, std::int64_t time) {
    const int levels = bot.CountWonLevels(date.start, std::clamp(time, date.start, date.end));
    switch (date.type) {
        case TournamentTypes::UserBlueStar:
            return bot.CountStars(levels);
        case TournamentTypes::UserFirstWins: {
            const double pointsPerLevel = 4.5 + 4 * bot.GetSkill();
            return static_cast<int>(std::lround(levels * pointsPerLevel));
        }
        case TournamentTypes::UserEOC: {
            const double pointsPerStar = 1.2 + 0.6 * bot.GetSkill();
            return static_cast<int>(std::lround(bot.CountStars(levels) * pointsPerStar));
        }
    }
    return 0;
}

// Ranks the participants of a tournament. The EOC tournament is for everybody who had finished all cities when it started. In the
// others, players only compete with the invented players in their own division, whose seats are in `entry`.
Board::Board(const BackendState& state, const std::string& accountId, const Account::TournamentEntry& entry,
             std::int64_t time) {
    const Crowd& crowd = Crowd::Get();
    const TournamentDate date = TournamentDate::Get(entry.type, entry.number);
    const auto add = [&](const Fellow& bot) {
        if (const int score = GetScore(bot, date, time)) places.push_back({.bot = bot, .score = score});
    };
    if (entry.type == TournamentTypes::UserEOC) {
        const int cityLevels = CountCityLevels();
        for (int seat = 0; seat < crowd.GetSeatCount(); ++seat) {
            const Fellow bot = crowd.GetBot(seat, date.start);
            const bool takesPart = bot.IsActive(date.start) && bot.CountWonLevels(date.start) >= cityLevels;
            if (takesPart) add(bot);
        }
        for (const auto& [id, account] : state.accounts) {
            for (const auto& other : account.tournaments) {
                if (other.type == entry.type && other.number == entry.number && other.score > 0)
                    places.push_back({.id = id, .score = other.score});
            }
        }
    } else {
        for (const int seat : entry.seats) add(crowd.GetBot(seat, date.start));
        if (entry.score > 0) places.push_back({.id = accountId, .score = entry.score});
    }
    // Real players come before invented ones with the same score.
    std::ranges::stable_sort(places, [](const Place& a, const Place& b) {
        return a.score != b.score ? a.score > b.score : !a.bot && b.bot;
    });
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

// Chooses opponents with different scores. `shares` contains these scores, relative to the score that we expect from the player.
// Players who play as much as in the previous week reach the expected score, and end up in the middle of the ranking. Players who
// play twice as much get one of the first places.
std::vector<int> Board::DrawOpponents(const TournamentDate& date, int league, double levelsPerDay, double pointsPerLevel) {
    constexpr double shares[] = {2.5,  2.3,  2.15, 1.8,  1.7,  1.6,  1.5,  1.42, 1.34, 1.27,
                                 1.2,  1.14, 1.08, 1.03, 0.97, 0.92, 0.87, 0.82, 0.77, 0.7,
                                 0.63, 0.56, 0.48, 0.4,  0.32, 0.24, 0.18, 0.14, 0.1};
    constexpr double minLevelsPerDay = 2;
    const double pace = std::max(levelsPerDay, minLevelsPerDay);
    const double expectedScore = pace * static_cast<double>(date.end - date.start) / day * pointsPerLevel;
    struct Candidate {
        int seat, score;
        bool isAlike;   // in the previous week, this candidate won between half and twice as many levels as the player
    };
    std::vector<Candidate> candidates;
    const Crowd& crowd = Crowd::Get();
    for (int seat = 0; seat < crowd.GetSeatCount(); ++seat) {
        const Fellow bot = crowd.GetBot(seat, date.start);
        if (!bot.IsActive(date.end) || GetLeague(bot, date.start) != league) continue;
        const int score = GetScore(bot, date, date.end);
        const double paceBefore = bot.CountWonLevels(date.start - week, date.start) / 7.0;
        const bool isAlike = 0.5 * pace < paceBefore && paceBefore < 2 * pace;
        if (score > 0) candidates.push_back({seat, score, isAlike});
    }
    std::vector<int> seats;
    for (const double share : shares) {
        if (candidates.empty()) break;
        // Prefer candidates who play about as much as the player, unless another one's score fits much better.
        const auto best = std::ranges::min_element(candidates, {}, [=](const Candidate& each) {
            return std::abs(each.score - share * expectedScore) + (each.isAlike ? 0 : 0.1 * expectedScore);
        });
        seats.push_back(best->seat);
        candidates.erase(best);
    }
    return seats;
}

}  // namespace Services
