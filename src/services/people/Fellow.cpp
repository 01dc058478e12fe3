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
struct Window {
    double from, to, chance;
};
constexpr Window windows[] = {{6.8, 10.4, 0.5}, {10.8, 14.4, 0.45}, {14.8, 18.4, 0.45}, {18.8, 23.2, 0.9}};
constexpr double wakingHour = 6.6, sleepingHour = 23.4;

constexpr std::int64_t Floor(std::int64_t value, std::int64_t unit) {
    return value / unit - (value % unit < 0 ? 1 : 0);
}

// The first part of a player's id is calculated from their seat and turn. The result is multiplied by this constant, so that
// the ids look random. ReadId() reverses the multiplication.
constexpr std::uint32_t scramble = 0x9e3779b1;

// Returns the number that reverses a multiplication by `odd`.
constexpr std::uint32_t FindInverse(std::uint32_t odd) {
    std::uint32_t inverse = odd;
    for (int i = 0; i < 5; ++i) inverse *= 2 - odd * inverse;
    return inverse;
}
constexpr int seatBits = 13;

std::int64_t FindStart(const Fellow::Seat& seat, int turn) {
    const double late = everybody["begin"][seat.number][turn].Between(0, 0.5);
    return static_cast<std::int64_t>(seat.days * (turn + late) * day);
}

}  // namespace

int Fellow::FindTurn(const Seat& seat, std::int64_t time) {
    if (seat.person) return 0;
    const int turn = static_cast<int>(static_cast<double>(time) / day / seat.days);
    return time < FindStart(seat, turn) ? turn - 1 : turn;
}

Fellow::Fellow(const Seat& itsSeat, int turn)
    : seat(itsSeat.number),
      turn(turn),
      company(itsSeat.company),
      dice(everybody["person"][seat][turn]),
      person(itsSeat.person),
      begin(FindStart(itsSeat, turn)) {
    next = person ? never : FindStart(itsSeat, turn + 1);
    // The player stops some time before the next one takes the seat; until then, others see an inactive player.
    end = next - std::min<std::int64_t>(20 * day, (next - begin) / 8);
    const bool isFromHome = !itsSeat.isMixed || dice["from home"].Happens(0.7);
    nation = isFromHome ? itsSeat.home : &Nation::Draw(dice["nation"]);
    zone = static_cast<std::int64_t>(nation->hours) * hour;
    levelsPerWeek = 7 * itsSeat.levelsPerDay * dice["pace"].Between(0.6, 1.5);
    laziness = dice["laziness"].Between(0.03, 0.35);
    shift = dice["shift"].Between(-1.6, 0.7) / 24;
    skill = dice["skill"].Roll();
}

// Returns an id that looks like the identity of a real player at the backend.
std::string Fellow::GetId() const {
    const std::uint32_t number =
        (static_cast<std::uint32_t>(turn) << seatBits | static_cast<std::uint32_t>(seat)) * scramble;
    const std::uint64_t rest = dice["id"].GetBits(), end = dice["end of id"].GetBits();
    return fmt::format("{:08x}-{:04x}-4{:03x}-a{:03x}-{:012x}", number, rest & 0xffff, rest >> 16 & 0xfff,
                       rest >> 28 & 0xfff, end & 0xffff'ffff'ffff);
}

bool Fellow::ReadId(const std::string& id, int& seat, int& turn) {
    std::uint32_t number = 0;
    if (id.size() != 36 || std::from_chars(id.data(), id.data() + 8, number, 16).ptr != id.data() + 8) return false;
    number *= FindInverse(scramble);
    seat = static_cast<int>(number & ((1u << seatBits) - 1));
    turn = static_cast<int>(number >> seatBits);
    return true;
}

std::string Fellow::GetCallName() const {
    if (person) return person->name;
    return ChooseName(HasNickname() ? Nation::GetNicknames() : nation->names, 0);
}

// Players in neighbouring seats have different names. If there are enough names, successive players in the same seat have
// different names, too.
const std::string& Fellow::ChooseName(const std::vector<std::string>& names, int place) const {
    const int count = static_cast<int>(std::ssize(names)), sets = std::max(1, count / company);
    return names[(seat + turn % sets * company + place) % count];
}

bool Fellow::HasNickname() const { return dice["nickname"].Happens(0.25); }

std::string Fellow::GetName() const {
    constexpr int maxLength = 15;
    const std::string name = GetCallName();
    const Dice style = dice["style of name"];
    const double choice = person ? 0 : style.Roll();
    std::string longer = name;
    if (HasNickname()) {
        if (choice > 0.75) longer += std::to_string(2 + style["number"].Below(97));
    } else if (choice > 0.95) {
        longer += " & " + ChooseName(nation->names, 1 + style["partner"].Below(std::ssize(nation->names) - 1));
    } else if (choice > 0.82) {
        longer += fmt::format("{:02}", style["year"].Below(100));
    } else if (choice > 0.65) {
        longer += fmt::format(" {}.", static_cast<char>('A' + style["letter"].Below(23)));
    }
    return Engine::CountUnits(longer) <= maxLength ? longer : name;
}

int Fellow::GetPicture() const {
    constexpr int pictures = 13;
    return dice["picture"].Below(pictures);
}

int Fellow::GetBorder() const {
    constexpr int borders[] = {0, 0, 0, 0, 1, 1, 1, 6, 7};   // 6 and 7 are sold for gold
    return borders[dice["border"].Below(std::size(borders))];
}

// --- Playing time. GetEffort() grows by 1 in an average week, and by a bit more in a busy week.

double Fellow::GetWeekStart(std::int64_t itsWeek) const {
    return static_cast<double>(itsWeek) + 0.35 * dice["week"][itsWeek].Roll();
}

double Fellow::GetDayShare(std::int64_t itsDay) const {
    const Dice mood = dice["day"][itsDay];
    return mood.Happens(laziness) ? 0 : 0.6 + 0.8 * mood["length"].Roll();
}

Fellow::Day Fellow::GetDay(std::int64_t itsDay) const {
    const Dice plan = dice["plan"][itsDay];
    std::array<const Window*, 4> chosen;
    Day found;
    for (const Window& window : windows) {
        const bool isLastChance = &window == std::end(windows) - 1 && found.count == 0;
        if (isLastChance || plan[&window - windows].Happens(window.chance)) chosen[found.count++] = &window;
    }
    // In minutes. `otherTime` is spent on things other than levels, such as chats.
    constexpr double dayLength = 24 * 60, otherTime = 35, levelLength = 5, maxLength = 115;
    const double length = std::min(otherTime + levelsPerWeek / 6 / found.count * levelLength, maxLength) / dayLength;
    for (int i = 0; i < found.count; ++i) {
        const double room = (chosen[i]->to - chosen[i]->from) / 24 - length;
        const double from = chosen[i]->from / 24 + shift + room * plan["begin"][i].Roll();
        found.sittings[i] = {from, from + length};
    }
    return found;
}

Fellow::Shares Fellow::GetShares(std::int64_t monday) const {
    Shares shares;
    for (int i = 0; i < 7; ++i) shares[i] = GetDayShare(monday + i);
    return shares;
}

double Fellow::GetEffort(std::int64_t time) const {
    const std::int64_t local = GetLocal(time) - firstMonday, itsWeek = Floor(local, week), monday = itsWeek * 7 + 4;
    const double weekBegin = GetWeekStart(itsWeek), size = GetWeekStart(itsWeek + 1) - weekBegin;
    const double place = static_cast<double>(local - itsWeek * week) / day;
    const int today = static_cast<int>(place);

    const Shares shares = GetShares(monday);
    const double all = std::accumulate(shares.begin(), shares.end(), 0.0);
    // If all days are days off, the player plays on Sunday.
    if (all == 0) return weekBegin + (today == 6 ? size * (place - 6) : 0);
    double done = std::accumulate(shares.begin(), shares.begin() + today, 0.0);
    if (shares[today] > 0) {
        const Day plan = GetDay(monday + today);
        for (int i = 0; i < plan.count; ++i) {
            const auto& [from, to] = plan.sittings[i];
            done += shares[today] / plan.count * std::clamp((place - today - from) / (to - from), 0.0, 1.0);
        }
    }
    return weekBegin + size * done / all;
}

std::int64_t Fellow::FindEffort(double effort) const {
    std::int64_t itsWeek = static_cast<std::int64_t>(std::floor(effort));
    if (effort < GetWeekStart(itsWeek)) --itsWeek;
    const double weekBegin = GetWeekStart(itsWeek), done = (effort - weekBegin) / (GetWeekStart(itsWeek + 1) - weekBegin);
    const std::int64_t monday = itsWeek * 7 + 4;
    const auto toTime = [&](double place) { return monday * day - zone + static_cast<std::int64_t>(std::ceil(place * day)); };

    const Shares shares = GetShares(monday);
    const double all = std::accumulate(shares.begin(), shares.end(), 0.0);
    if (all == 0) return toTime(6 + done);
    double left = done * all;
    int today = 0;
    while (today < 6 && left > shares[today]) left -= shares[today++];
    const Day plan = GetDay(monday + today);
    const double sittings = shares[today] > 0 ? std::min(left / shares[today], 1.0) * plan.count : 0;
    const int last = std::min(static_cast<int>(sittings), plan.count - 1);
    const auto& [from, to] = plan.sittings[last];
    return toTime(today + from + (to - from) * (sittings - last));
}

int Fellow::CountLevels(std::int64_t time) const {
    if (person) return std::max(0, person->level - 1);
    if (time <= begin) return 0;
    if (effortAtBegin < 0) effortAtBegin = GetEffort(begin);
    return static_cast<int>(levelsPerWeek * (GetEffort(std::min(time, end)) - effortAtBegin));
}

std::int64_t Fellow::FindLevel(int count) const {
    if (count <= 0) return begin;
    if (person) return count < person->level ? begin : never;
    if (effortAtBegin < 0) effortAtBegin = GetEffort(begin);
    std::int64_t time = std::clamp(FindEffort(effortAtBegin + count / levelsPerWeek), begin, end);
    if (CountLevels(time) >= count) return time;
    if (CountLevels(end) < count) return never;
    // FindEffort() rounds, so the result may be a bit too early.
    while (CountLevels(time) < count) time = std::min(time + minute, end);
    return time;
}

std::int64_t Fellow::GetLastSeen(std::int64_t time) const {
    const std::int64_t until = std::min(time, end), local = GetLocal(until);
    for (std::int64_t itsDay = Floor(local, day), last = itsDay - 14; itsDay > last; --itsDay) {
        if (GetDayShare(itsDay) == 0) continue;
        const Day plan = GetDay(itsDay);
        for (int i = plan.count - 1; i >= 0; --i) {
            const auto toTime = [&](double place) {
                return itsDay * day - zone + static_cast<std::int64_t>(place * day);
            };
            if (toTime(plan.sittings[i].from) < until)
                return std::max(begin, std::min(until, toTime(plan.sittings[i].to)));
        }
    }
    return std::max(begin, until - 14 * day);
}

bool Fellow::IsAwake(std::int64_t time) const {
    const std::int64_t local = GetLocal(time);
    const double place = static_cast<double>(local - Floor(local, day) * day) / day - shift;
    return wakingHour / 24 < place && place < sleepingHour / 24;
}

std::int64_t Fellow::FindMorning(std::int64_t time) const {
    const auto getUp = [&](std::int64_t itsDay) {
        const double late = dice["morning"][itsDay].Between(0.1, 1);
        return itsDay * day - zone + static_cast<std::int64_t>(((wakingHour + late) / 24 + shift) * day);
    };
    const std::int64_t today = Floor(GetLocal(time), day);
    return getUp(today) > time ? getUp(today) : getUp(today + 1);
}

// --- Results in levels

int Fellow::GetLevelStars(int level) const {
    const double luck = dice["level"][level].Roll();
    return luck < 0.3 + 0.6 * skill ? 3 : luck < 0.75 + 0.2 * skill ? 2 : 1;
}

int Fellow::GetLevelScore(int level, const std::array<float, 3>& starScores) const {
    const int stars = GetLevelStars(level);
    const float from = starScores[stars - 1], to = stars < 3 ? starScores[stars] : starScores[2] * 1.35f;
    const double place = dice["score"][level].Roll();
    return static_cast<int>(from + (to - from) * (stars < 3 ? place : place * place)) / 5 * 5;
}

int Fellow::CountStars(int levels) const {
    const double three = 0.3 + 0.6 * skill, atLeastTwo = 0.75 + 0.2 * skill;
    return static_cast<int>(std::lround(levels * (1 + atLeastTwo + three)));
}

}  // namespace Services
