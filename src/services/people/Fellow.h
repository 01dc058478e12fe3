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

// An invented player. Whatever is asked of him follows from who he is and from the time, so nobody has to keep it: he
// is the same after a restart, on another phone, and when the clock was put back. Times are Unix milliseconds.
//
// He plays in a few sittings a day, by day where he lives. All that others see of him follows from these: his levels,
// his stars, his scores, and when he was there last. Only people with a login stay where they are, for their friends.
class Fellow {
public:
    static constexpr std::int64_t never = std::numeric_limits<std::int64_t>::max();

    // A seat among the players is taken by one person after another, each in his turn.
    struct Seat {
        int number = 0;
        double days = 0;         // that people stay, more or less
        double levelsADay = 0;   // that they win, days off included
        const Nation* home = nullptr;
        bool isMixed = true;              // not all come from there
        int company = 1;                  // how many seats there are together, whose people bear different names
        const Person* person = nullptr;   // who has it for good
    };

    Fellow(const Seat& seat, int turn);
    static int FindTurn(const Seat& seat, std::int64_t time);

    // Who he is.
    std::string GetId() const;
    static bool ReadId(const std::string& id, int& seat, int& turn);   // of what looks like one
    std::string GetName() const;
    std::string GetCallName() const;                     // by which his friends call him
    const Person* GetPerson() const { return person; }   // with a login, if he has one
    int GetPicture() const;                              // of those that all may choose
    int GetBorder() const;
    const Nation& GetNation() const { return *nation; }
    int GetSeat() const { return seat; }
    const Dice& GetDice() const { return dice; }   // for what others ask of him
    double GetSkill() const { return skill; }      // 0 to 1

    // How he plays.
    std::int64_t GetBegin() const { return begin; }
    std::int64_t GetNext() const { return next; }   // from when on somebody else has his seat
    bool IsPlaying(std::int64_t time) const { return begin <= time && time < end; }
    bool IsAwake(std::int64_t time) const;
    std::int64_t GetLastSeen(std::int64_t time) const;
    std::int64_t FindMorning(std::int64_t time) const;   // the next time that he gets up
    std::int64_t FindAwake(std::int64_t time) const { return IsAwake(time) ? time : FindMorning(time); }

    // Levels that he has won, counted over all cities and beyond.
    int CountLevels(std::int64_t time) const;
    std::int64_t FindLevel(int count) const;   // when he had won as many
    int CountLevels(std::int64_t from, std::int64_t to) const { return CountLevels(to) - CountLevels(from); }

    int GetJoinLevel(int required) const {
        return required + dice["hesitation"].Below(5);
    }   // with which he joins a club

    // What he made of them.
    int GetLevelStars(int level) const;
    int GetLevelScore(int level, const std::array<float, 3>& starScores) const;
    int CountStars(int levels) const;

private:
    struct Sitting {
        double from = 0, to = 0;   // days since midnight
    };
    struct Day {
        std::array<Sitting, 4> sittings;
        int count = 0;
    };

    bool HasNickname() const;
    const std::string& ChooseName(const std::vector<std::string>& names, int place) const;
    using Shares = std::array<double, 7>;        // of a week, by its days

    double GetEffort(std::int64_t time) const;   // weeks of playing, some longer than others
    std::int64_t FindEffort(double effort) const;
    Shares GetShares(std::int64_t monday) const;
    double GetWeekBegin(std::int64_t week) const;
    double GetDayShare(std::int64_t day) const;   // 0 on a day off
    Day GetDay(std::int64_t day) const;
    std::int64_t GetLocal(std::int64_t time) const { return time + zone; }

    int seat, turn, company;
    Dice dice;
    const Person* person;
    const Nation* nation;
    std::int64_t begin, end, next;
    std::int64_t zone;   // ahead of UTC
    double levelsAWeek, laziness, shift, skill;
    mutable double effortAtBegin = -1;   // worked out when it is first needed
};

}  // namespace Services
