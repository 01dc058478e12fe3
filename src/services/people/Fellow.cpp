#include "services/people/Fellow.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numeric>

#include <fmt/format.h>

#include "engine/core/Encoding.h"
#include "services/Durations.h"
#include "services/logins/People.h"
#include "services/people/Nation.h"

namespace Services {
namespace {

constexpr Dice everybody(20240229);

// A time of the day at which people play, in hours, and the probability that they do.
struct PlayingHours {
    double from, to, chance;
};
constexpr PlayingHours playingHours[] = {{6.8, 10.4, 0.5}, {10.8, 14.4, 0.45}, {14.8, 18.4, 0.45}, {18.8, 23.2, 0.9}};
constexpr double wakingHour = 6.6, sleepingHour = 23.4;
constexpr int sunday = 6;   // days of the week are counted from Monday, which is 0

// Divides and rounds down, also if `value` is negative.
constexpr std::int64_t DivideDown(std::int64_t value, std::int64_t unit) {
    return value / unit - (value % unit < 0 ? 1 : 0);
}

// The first part of a player's id is calculated from their seat and playerIndex. The result is multiplied by this constant, so that
// the ids look random. ReadId() reverses the multiplication.
constexpr std::uint32_t scramble = 0x9e3779b1;

// Returns the number that reverses a multiplication by `odd`.
constexpr std::uint32_t FindInverse(std::uint32_t odd) {
    std::uint32_t inverse = odd;
    for (int i = 0; i < 5; ++i) inverse *= 2 - odd * inverse;
    return inverse;
}
constexpr int seatBits = 13;

// Returns when a player takes the seat. Players follow each other at about equal intervals since 1970.
std::int64_t FindStart(const Fellow::Seat& seat, int playerIndex) {
    const double delay = everybody["begin"][seat.number][playerIndex].Between(0, 0.5);   // as a share of the interval
    return static_cast<std::int64_t>(seat.days * (playerIndex + delay) * day);
}

}  // namespace

// The game invents players, against whom real players compete. An invented player has a "seat" for about `seat.days`, and then the
// next one takes it. This began in 1970, with the number 0. Returns the number of the player who has the seat at this time.
int Fellow::FindPlayerIndex(const Seat& seat, std::int64_t time) {
    if (seat.facebookFriend) return 0;   // a friend of the player keeps the seat forever
    const double daysSince1970 = static_cast<double>(time) / day;
    const int latestPlayer = static_cast<int>(daysSince1970 / seat.days);
    const bool hasArrived = time >= FindStart(seat, latestPlayer);   // each player comes with a random delay
    return hasArrived ? latestPlayer : latestPlayer - 1;             // the previous player stays until then
}

// The game invents players, against whom real players compete. A "seat" is a place for an invented player. When they stop playing,
// the next one takes it. `playerIndex` is this player's position in that order, from 0. All facts about the player are random. But
// `dice` always gives the same random numbers for the same seat and position, so the player never changes.
Fellow::Fellow(const Seat& itsSeat, int playerIndex)
    : seat(itsSeat.number),
      playerIndex(playerIndex),
      clubSize(itsSeat.clubSize),
      dice(everybody["person"][seat][playerIndex]),
      facebookFriend(itsSeat.facebookFriend),
      startedAt(FindStart(itsSeat, playerIndex)) {
    replacedAt = facebookFriend ? never : FindStart(itsSeat, playerIndex + 1);   // friends of a real player keep their seat forever
    // The player loses interest before the next one takes the seat. In the last days, they are still in their club, but don't play.
    stopsAt = replacedAt - std::min<std::int64_t>(20 * day, (replacedAt - startedAt) / 8);
    // `isMixed` is true for clubs, which also have members from other countries than their own.
    const bool isFromHome = !itsSeat.isMixed || dice["from home"].Happens(0.7);
    nation = isFromHome ? itsSeat.home : &Nation::Draw(dice["nation"]);
    zone = static_cast<std::int64_t>(nation->hours) * hour;   // how far local time is ahead of UTC
    levelsPerWeek = 7 * itsSeat.levelsPerDay * dice["pace"].Between(0.6, 1.5);
    dayOffChance = dice["laziness"].Between(0.03, 0.35);
    rhythmShift = dice["shift"].Between(-1.6, 0.7) / 24;   // in days; early risers have a negative value
    skill = dice["skill"].Roll();
}

// Returns the id of this invented player, which looks like the one of a real player. Nothing is saved about invented players. So
// the id itself must tell which of them it is. Each has a "seat" for some time, and `playerIndex` counts the players who have had
// the same seat before. The first 8 digits of the id contain both numbers. The rest is random.
std::string Fellow::GetId() const {
    const std::uint32_t seatAndPlayer = static_cast<std::uint32_t>(playerIndex) << seatBits | static_cast<std::uint32_t>(seat);
    const std::uint32_t firstDigits = seatAndPlayer * scramble;   // looks random, but ReadId() can reverse the multiplication
    const std::uint64_t middle = dice["id"].GetBits(), end = dice["end of id"].GetBits();
    return fmt::format("{:08x}-{:04x}-4{:03x}-a{:03x}-{:012x}", firstDigits, middle & 0xffff, middle >> 16 & 0xfff,
                       middle >> 28 & 0xfff, end & 0xffff'ffff'ffff);
}

// Finds out which invented player has this id. Each has a "seat" for some time, and `playerIndex` counts the players who have had
// the same seat before. GetId() has combined both numbers, and multiplied the result by `scramble`, so that it looks random.
// Returns false if this can't be the id of an invented player.
bool Fellow::ReadId(const std::string& id, int& seat, int& playerIndex) {
    constexpr std::size_t idLength = 36, digits = 8;
    if (id.size() != idLength) return false;
    std::uint32_t firstDigits = 0;
    const char* endOfDigits = id.data() + digits;
    const bool isNumber = std::from_chars(id.data(), endOfDigits, firstDigits, /*base=*/16).ptr == endOfDigits;
    if (!isNumber) return false;
    const std::uint32_t seatAndPlayer = firstDigits * FindInverse(scramble);   // reverses the multiplication
    seat = static_cast<int>(seatAndPlayer & ((1u << seatBits) - 1));
    playerIndex = static_cast<int>(seatAndPlayer >> seatBits);
    return true;
}

std::string Fellow::GetCallName() const {
    if (facebookFriend) return facebookFriend->name;
    return ChooseName(HasNickname() ? Nation::GetNicknames() : nation->names, 0);
}

// Chooses a name from a list. Players in neighbouring seats, which belong to the same club, have different names. If there are
// enough names, successive players in the same seat have different names, too. Each `offset` results in another name.
const std::string& Fellow::ChooseName(const std::vector<std::string>& names, int offset) const {
    const int nameCount = static_cast<int>(std::ssize(names));
    const int namesForWholeClub = std::max(1, nameCount / clubSize);   // how often all members can get new names
    return names[(seat + playerIndex % namesForWholeClub * clubSize + offset) % nameCount];
}

bool Fellow::HasNickname() const { return dice["nickname"].Happens(0.25); }

// Returns the name in the profile of this invented player. It should look as if a real player had chosen it. Some real players only
// use their first name, or a nickname. Others add something to it.
std::string Fellow::GetName() const {
    constexpr int maxLength = 15;
    const std::string name = GetCallName();
    if (facebookFriend) return name;   // friends of a real player use the name that they have at Facebook
    const std::string longName = name + ChooseAddition();
    return Engine::CountUtf16Units(longName) <= maxLength ? longName : name;
}

// Returns what this invented player adds to their first name or nickname in their profile: " & Tom", "75", " K." or often nothing.
std::string Fellow::ChooseAddition() const {
    const Dice style = dice["style of name"];   // random numbers, but always the same for this player
    const double choice = style.Roll();
    if (HasNickname()) return choice > 0.75 ? std::to_string(2 + style["number"].Below(97)) : "";
    if (choice > 0.95) {   // the name of their partner
        // ChooseName() counts from this player's own first name, which has the number 0. So begin at 1, to get another one.
        return " & " + ChooseName(nation->names, 1 + style["partner"].Below(std::ssize(nation->names) - 1));
    }
    if (choice > 0.82) return fmt::format("{:02}", style["year"].Below(100));   // the year of their birth
    if (choice > 0.65) {   // the initial of their last name
        constexpr int initialsCount = 23;   // from A to W, because few names begin with X, Y or Z
        return fmt::format(" {}.", static_cast<char>('A' + style["letter"].Below(initialsCount)));
    }
    return "";
}

int Fellow::GetPicture() const {
    constexpr int pictures = 13;
    return dice["picture"].Below(pictures);
}

int Fellow::GetBorder() const {
    constexpr int borders[] = {0, 0, 0, 0, 1, 1, 1, 6, 7};   // 6 and 7 are sold for gold
    return borders[dice["border"].Below(std::size(borders))];
}

// --- Playing time

// Returns the result of GetWeeksPlayed() at the start of a week: its number, and up to 0.35 more. The random part makes some weeks
// busier than others.
double Fellow::GetWeeksPlayedBefore(std::int64_t weekNumber) const {
    return static_cast<double>(weekNumber) + 0.35 * dice["week"][weekNumber].Roll();
}

double Fellow::GetDayShare(std::int64_t dayNumber) const {
    const Dice mood = dice["day"][dayNumber];   // random numbers, but always the same for this day
    const bool isDayOff = mood.Happens(dayOffChance);
    return isDayOff ? 0 : 0.6 + 0.8 * mood["length"].Roll();
}

// Returns how long this invented player plays each time, as a part of a day. `sessionsPerDay` is how often they play on this day.
double Fellow::GetSessionLength(int sessionsPerDay) const {
    constexpr double minutesPerDay = 24 * 60, minutesPerLevel = 5, maxMinutes = 115;
    constexpr double otherMinutes = 35;     // for things other than levels, such as chats
    constexpr int playingDaysPerWeek = 6;   // on average, because players have days off
    const double levelsPerSession = levelsPerWeek / playingDaysPerWeek / sessionsPerDay;
    return std::min(otherMinutes + levelsPerSession * minutesPerLevel, maxMinutes) / minutesPerDay;
}

// Plans when this invented player plays on a day: one to four times, in sessions of equal length. GetDayShare() says whether they
// play on this day at all. `playingHours` are the times of the day at which people like to play. Each session is at a random moment
// within one of them. The result has times as parts of a day, for example 0.5 for noon.
Fellow::Day Fellow::GetDay(std::int64_t dayNumber) const {
    const Dice plan = dice["plan"][dayNumber];   // random numbers, but always the same for this day
    std::array<const PlayingHours*, std::size(playingHours)> chosenHours;
    Day planned;
    for (int i = 0; i < std::ssize(playingHours); ++i) {
        const bool isLastChance = i == std::ssize(playingHours) - 1 && planned.count == 0;
        if (isLastChance || plan[i].Happens(playingHours[i].chance)) chosenHours[planned.count++] = &playingHours[i];
    }
    const double sessionLength = GetSessionLength(planned.count);
    for (int i = 0; i < planned.count; ++i) {
        const PlayingHours& hours = *chosenHours[i];
        const double spareTime = (hours.to - hours.from) / 24 - sessionLength;
        // `rhythmShift` moves the whole day: early risers also play earlier.
        const double begin = hours.from / 24 + rhythmShift + spareTime * plan["begin"][i].Roll();
        planned.sessions[i] = {begin, begin + sessionLength};
    }
    return planned;
}

// `mondayNumber` is the first day of the week, in days since 1970.
Fellow::Shares Fellow::GetShares(std::int64_t mondayNumber) const {
    Shares shares;
    for (int i = 0; i < 7; ++i) shares[i] = GetDayShare(mondayNumber + i);
    return shares;
}

// Measures how much this invented player has played since 1970, because the levels that they have won follow from that. The unit is
// a week in which they play as much as usual. So the result grows by about 1 each week, but only while they play.
double Fellow::GetWeeksPlayed(std::int64_t time) const {
    const std::int64_t sinceFirstMonday = GetLocal(time) - firstMonday;
    const std::int64_t weekNumber = DivideDown(sinceFirstMonday, week);
    const double playedBeforeWeek = GetWeeksPlayedBefore(weekNumber);
    const double playedInWholeWeek = GetWeeksPlayedBefore(weekNumber + 1) - playedBeforeWeek;   // about 1
    const double daysSinceMonday = static_cast<double>(sinceFirstMonday - weekNumber * week) / day;

    // The player doesn't play the same amount each day. Each day has a share of the week, which is 0 on days off.
    const std::int64_t mondayNumber = weekNumber * 7 + firstMonday / day;   // in days since 1970
    const Shares shares = GetShares(mondayNumber);
    const double allShares = std::accumulate(shares.begin(), shares.end(), 0.0);
    if (allShares == 0) {   // all days would be days off, so the player plays the whole Sunday instead
        const double partOfSunday = std::max(daysSinceMonday - sunday, 0.0);
        return playedBeforeWeek + playedInWholeWeek * partOfSunday;
    }
    return playedBeforeWeek + playedInWholeWeek * CountPlayedShares(shares, mondayNumber, daysSinceMonday) / allShares;
}

// An invented player doesn't play the same amount each day. `shares` says how much they play on each day of a week. Adds the shares
// of the days before today, and the part of today's share that they have already played.
double Fellow::CountPlayedShares(const Shares& shares, std::int64_t mondayNumber, double daysSinceMonday) const {
    const int today = static_cast<int>(daysSinceMonday);   // 0 on Monday
    double played = std::accumulate(shares.begin(), shares.begin() + today, 0.0);
    const bool isDayOff = shares[today] == 0;
    if (isDayOff) return played;
    const Day plan = GetDay(mondayNumber + today);   // the sessions in which the player plays today
    const double timeOfDay = daysSinceMonday - today;   // 0.5 at noon, like `from` and `to`
    for (int i = 0; i < plan.count; ++i) {
        const auto& [from, to] = plan.sessions[i];
        const double playedPart = std::clamp((timeOfDay - from) / (to - from), 0.0, 1.0);   // of this session
        played += shares[today] / plan.count * playedPart;
    }
    return played;
}

// The reverse of GetWeeksPlayed(), which measures how much this invented player has played: returns when that result reaches
// `weeksPlayed`. Finds the week here, and the moment within the week in FindDaysWhenPlayed().
std::int64_t Fellow::FindWhenPlayed(double weeksPlayed) const {
    // At the beginning of week 2600, for example, GetWeeksPlayed() returns a random number between 2600 and 2600.35. So it reaches
    // 2600.1 either in this week, or already at the end of the week before.
    std::int64_t weekNumber = static_cast<std::int64_t>(std::floor(weeksPlayed));
    if (weeksPlayed < GetWeeksPlayedBefore(weekNumber)) --weekNumber;
    const double playedBeforeWeek = GetWeeksPlayedBefore(weekNumber);
    const double partOfWeek = (weeksPlayed - playedBeforeWeek) / (GetWeeksPlayedBefore(weekNumber + 1) - playedBeforeWeek);

    const std::int64_t mondayNumber = weekNumber * 7 + firstMonday / day;   // in days since 1970
    const double daysSinceMonday = FindDaysWhenPlayed(partOfWeek, mondayNumber);
    return mondayNumber * day - zone + static_cast<std::int64_t>(std::ceil(daysSinceMonday * day));
}

// Returns when this invented player has done a part of their playing for a week. For example, `partOfWeek` is 0.5 for half of it.
// The result is in days since Monday.
double Fellow::FindDaysWhenPlayed(double partOfWeek, std::int64_t mondayNumber) const {
    const Shares shares = GetShares(mondayNumber);   // how much the player plays on each day, or 0 on days off
    const double allShares = std::accumulate(shares.begin(), shares.end(), 0.0);
    if (allShares == 0) return sunday + partOfWeek;   // all days would be days off, so the player plays the whole Sunday instead
    double remainingShare = partOfWeek * allShares;
    int weekday = 0;   // the day on which the player reaches this part of the week
    while (weekday < sunday && remainingShare > shares[weekday]) remainingShare -= shares[weekday++];

    // All sessions of a day have the same length. With 1.5 of them, for example, the result is in the middle of the second one.
    const Day plan = GetDay(mondayNumber + weekday);   // always has at least one session
    const bool isDayOff = shares[weekday] == 0;   // the loop has skipped all days off, unless `partOfWeek` is 0 or 1
    const double sessionsPlayed = isDayOff ? 0 : std::min(remainingShare / shares[weekday], 1.0) * plan.count;
    const int lastSession = std::min(static_cast<int>(sessionsPlayed), plan.count - 1);
    const auto& [from, to] = plan.sessions[lastSession];
    return weekday + from + (to - from) * (sessionsPlayed - lastSession);
}

// Returns GetWeeksPlayed() for the time at which the player has started to play. Calculates it only once, because that is slow.
double Fellow::GetWeeksPlayedAtStart() const {
    if (weeksPlayedAtStart < 0) weeksPlayedAtStart = GetWeeksPlayed(startedAt);
    return weeksPlayedAtStart;
}

// Returns how many levels the player has won by `time`. This only depends on how much they have played.
int Fellow::CountWonLevels(std::int64_t time) const {
    if (facebookFriend) return std::max(0, facebookFriend->level - 1);   // friends always stay at the same level
    if (time <= startedAt) return 0;
    return static_cast<int>(levelsPerWeek * (GetWeeksPlayed(std::min(time, stopsAt)) - GetWeeksPlayedAtStart()));
}

// Returns when this invented player wins level number `count`, or `never` if they stop playing before that.
std::int64_t Fellow::FindTimeOfWin(int count) const {
    if (count <= 0) return startedAt;
    // Friends of a real player always stay at the same level.
    if (facebookFriend) return count <= CountWonLevels(startedAt) ? startedAt : never;
    // The levels that the player has won only depend on how much they have played. GetWeeksPlayed() measures that. Its unit is a
    // week in which the player plays as much as usual.
    const double weeksPlayed = GetWeeksPlayedAtStart() + count / levelsPerWeek;
    std::int64_t time = std::clamp(FindWhenPlayed(weeksPlayed), startedAt, stopsAt);
    if (CountWonLevels(time) >= count) return time;
    if (CountWonLevels(stopsAt) < count) return never;
    // The time was rounded, so it can be a bit too early.
    while (CountWonLevels(time) < count) time = std::min(time + minute, stopsAt);
    return time;
}

// Returns the end of the player's latest session before `time`, or `time` if they are playing. Searches the last 14 days.
std::int64_t Fellow::GetLastSeen(std::int64_t time) const {
    constexpr int maxDays = 14;
    const std::int64_t until = std::min(time, stopsAt), today = DivideDown(GetLocal(until), day);
    for (std::int64_t dayNumber = today; dayNumber > today - maxDays; --dayNumber) {
        if (GetDayShare(dayNumber) == 0) continue;   // a day off
        const auto toTime = [&](double partOfDay) {
            return dayNumber * day - zone + static_cast<std::int64_t>(partOfDay * day);
        };
        const Day plan = GetDay(dayNumber);
        for (int i = plan.count - 1; i >= 0; --i) {
            const bool hasBegun = toTime(plan.sessions[i].from) < until;
            if (hasBegun) return std::max(startedAt, std::min(until, toTime(plan.sessions[i].to)));
        }
    }
    return std::max(startedAt, until - maxDays * day);
}

// Returns true between the hours at which people get up and go to bed, in the player's time zone. Early risers do both earlier.
bool Fellow::IsAwake(std::int64_t time) const {
    const std::int64_t local = GetLocal(time), midnight = DivideDown(local, day) * day;
    const double partOfDay = static_cast<double>(local - midnight) / day - rhythmShift;
    return wakingHour / 24 < partOfDay && partOfDay < sleepingHour / 24;
}

// Returns the next time at which this invented player gets up: today if they are still asleep, otherwise tomorrow.
std::int64_t Fellow::FindMorning(std::int64_t time) const {
    const std::int64_t today = DivideDown(GetLocal(time), day);   // in days since 1970, in the player's time zone
    const std::int64_t gettingUpToday = FindGettingUp(today);
    const bool isStillAsleep = gettingUpToday > time;
    return isStillAsleep ? gettingUpToday : FindGettingUp(today + 1);
}

// Returns when this invented player gets up on a certain day. `dayNumber` counts the days since 1970 in the player's time zone.
std::int64_t Fellow::FindGettingUp(std::int64_t dayNumber) const {
    const double hoursLate = dice["morning"][dayNumber].Between(0.1, 1);
    // As a part of a day. `rhythmShift` is a part of a day, too, by which early risers do everything earlier.
    const double timeOfDay = (wakingHour + hoursLate) / 24 + rhythmShift;
    return dayNumber * day - zone + static_cast<std::int64_t>(timeOfDay * day);
}

// --- Results in levels

int Fellow::GetLevelStars(int level) const {
    const double threeStarChance = 0.3 + 0.6 * skill, atLeastTwoChance = 0.75 + 0.2 * skill;
    const double luck = dice["level"][level].Roll();
    return luck < threeStarChance ? 3 : luck < atLeastTwoChance ? 2 : 1;
}

// Returns the score of this invented player in a level. For a level, players get one to three stars, and `starScores` contains the
// scores that are needed for them. GetLevelStars() has chosen the stars, so the score must be in the range for this number.
int Fellow::GetLevelScore(int level, const std::array<float, 3>& starScores) const {
    constexpr float bestScoreFactor = 1.35f;   // the best score, compared to the one that is needed for three stars
    const int stars = GetLevelStars(level);
    const bool hasAllStars = stars == 3;
    const float lowest = starScores[stars - 1], highest = hasAllStars ? starScores[2] * bestScoreFactor : starScores[stars];
    const double luck = dice["score"][level].Roll();                     // random, but always the same for this player and level
    const double placeInRange = hasAllStars ? luck * luck : luck;        // very high scores are rare
    const double score = lowest + (highest - lowest) * placeInRange;
    return static_cast<int>(score) / 5 * 5;   // scores are multiples of 5
}

// Estimates how many stars the player has won in a number of levels, with the same chances as GetLevelStars().
int Fellow::CountStars(int levels) const {
    const double threeStarChance = 0.3 + 0.6 * skill, atLeastTwoChance = 0.75 + 0.2 * skill;
    return static_cast<int>(std::lround(levels * (1 + atLeastTwoChance + threeStarChance)));
}

}  // namespace Services
