#pragma once

#include <array>
#include <cstdint>
#include <limits>
#include <string>
#include <vector>

#include "services/people/Dice.h"

namespace Services {

struct Nation;
struct Person;

// An invented player. Everything about them is calculated from their seat, their position in the order of its players, and the
// time, so nothing is saved. They are the same after a restart, on another phone, and when the clock is set back. Times are in
// Unix milliseconds.
//
// Players play a few times a day, when they are awake in their time zone. Their levels, stars, scores and the time at which
// they were last seen follow from that. Only possible Facebook friends always stay at the level from people.json.
class Fellow {
public:
    static constexpr std::int64_t never = std::numeric_limits<std::int64_t>::max();

    // A place among the invented players, which is taken by one player after another. A player's `playerIndex` is their position
    // in this order.
    struct Seat {
        int number = 0;
        double days = 0;           // how long a player stays, on average
        double levelsPerDay = 0;   // how many levels a player wins per day, on average
        const Nation* home = nullptr;
        bool isMixed = true;              // if set, some players come from other countries than `home`
        int clubSize = 1;                 // how many seats the club has. Their players have different names.
        const Person* facebookFriend = nullptr;   // if set, this person always has the seat; see GetFacebookFriend()
    };

    Fellow(const Seat& seat, int playerIndex);
    static int FindPlayerIndex(const Seat& seat, std::int64_t time);   // the player who has the seat at `time`

    // --- Identity
    std::string GetId() const;
    static bool ReadId(const std::string& id, int& seat, int& playerIndex);   // false if `id` can't be the id of an invented player
    std::string GetName() const;
    std::string GetCallName() const;                     // the name that friends use
    // People at Facebook, whom the player can have as friends, also play the game. Null for all other invented players.
    const Person* GetFacebookFriend() const { return facebookFriend; }
    int GetPicture() const;                              // one of the pictures that players can get without progress in the game
    int GetBorder() const;
    const Nation& GetNation() const { return *nation; }
    int GetSeat() const { return seat; }
    const Dice& GetDice() const { return dice; }   // for more random facts about this player
    double GetSkill() const { return skill; }      // from 0 to 1

    // --- Activity
    std::int64_t GetStartedAt() const { return startedAt; }
    std::int64_t GetReplacedAt() const { return replacedAt; }   // the time at which the next player takes the seat
    // True from the player's first day in the game to their last one, also while they do something else, or sleep.
    bool IsActive(std::int64_t time) const { return startedAt <= time && time < stopsAt; }
    bool IsAwake(std::int64_t time) const;
    std::int64_t GetLastSeen(std::int64_t time) const;
    std::int64_t FindMorning(std::int64_t time) const;   // the next time at which the player gets up
    std::int64_t FindAwake(std::int64_t time) const { return IsAwake(time) ? time : FindMorning(time); }

    // The number of levels that the player has won in all cities and after the last one.
    int CountWonLevels(std::int64_t time) const;
    // The time at which the player has won `count` levels; `never` if the player stops before that.
    std::int64_t FindTimeOfWin(int count) const;
    int CountWonLevels(std::int64_t from, std::int64_t to) const { return CountWonLevels(to) - CountWonLevels(from); }

    // The number of levels after which the player joins a club that requires `required` levels.
    int GetJoinLevel(int required) const { return required + dice["hesitation"].Below(5); }

    // --- Results in levels
    int GetLevelStars(int level) const;
    int GetLevelScore(int level, const std::array<float, 3>& starScores) const;
    int CountStars(int levels) const;

private:
    struct Session {
        double from = 0, to = 0;   // parts of a day since midnight, for example 0.5 at noon
    };
    struct Day {
        std::array<Session, 4> sessions;
        int count = 0;
    };

    bool HasNickname() const;
    std::string ChooseAddition() const;
    const std::string& ChooseName(const std::vector<std::string>& names, int offset) const;
    using Shares = std::array<double, 7>;   // how much the player plays on each day of a week, relative to the other days

    // Measures how much the player has played up to `time`. The result grows by about 1 each week.
    double GetWeeksPlayed(std::int64_t time) const;
    double CountPlayedShares(const Shares& shares, std::int64_t mondayNumber, double daysSinceMonday) const;
    double GetWeeksPlayedAtStart() const;
    std::int64_t FindWhenPlayed(double weeksPlayed) const;   // the time at which GetWeeksPlayed() reaches `weeksPlayed`
    double FindDaysWhenPlayed(double partOfWeek, std::int64_t mondayNumber) const;
    // `weekNumber` is counted from firstMonday, and `dayNumber` from January 1, 1970.
    double GetWeeksPlayedBefore(std::int64_t weekNumber) const;   // the result of GetWeeksPlayed() at the start of the week
    Shares GetShares(std::int64_t mondayNumber) const;
    double GetDayShare(std::int64_t dayNumber) const;   // 0 on days off
    double GetSessionLength(int sessionsPerDay) const;
    Day GetDay(std::int64_t dayNumber) const;
    std::int64_t FindGettingUp(std::int64_t dayNumber) const;
    std::int64_t GetLocal(std::int64_t time) const { return time + zone; }

    int seat, playerIndex, clubSize;
    Dice dice;
    const Person* facebookFriend;
    const Nation* nation;
    std::int64_t startedAt, stopsAt, replacedAt;
    std::int64_t zone;   // milliseconds that local time is ahead of UTC
    double levelsPerWeek;
    double dayOffChance;   // how likely it is that the player doesn't play on a day, from 0 to 1
    double skill;
    double rhythmShift;   // in days. Early risers have a negative value.
    mutable double weeksPlayedAtStart = -1;   // a cache for GetWeeksPlayedAtStart()
};

}  // namespace Services
