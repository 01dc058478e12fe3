#include "services/tournaments/TournamentCalendar.h"

#include "engine/core/Clock.h"
#include "services/Durations.h"

namespace Services {

using Corvex::TournamentTypes;

namespace {

struct Plan {
    std::int64_t start, length;   // `start` is relative to Monday, 0:00
    int firstNumber;
};
constexpr Plan plans[] = {
    {3 * day + 21 * hour, 2 * day, 0},        // UserBlueStar
    {6 * day + 21 * hour, 3 * day, 10'000},   // UserFirstWins
    {8 * hour - 4 * day, week, 20'000},       // UserEOC, in UTC
};

// Converts a time from the phone's time zone to UTC. The difference between the two changes with summer time, and the phone only
// knows it for a certain time in UTC. So this first pretends that `local` is in UTC. That leads to an estimate, which is good
// enough to find the right difference.
std::int64_t ToUtc(std::int64_t local) {
    const auto getOffset = [](std::int64_t utc) {
        const Engine::UtcTime at{std::chrono::milliseconds(utc)};
        return std::chrono::milliseconds(Engine::Clock::GetLocalOffset(at)).count();
    };
    const std::int64_t estimate = local - getOffset(local);
    return local - getOffset(estimate);
}

}  // namespace

// Returns when a tournament takes place. There is one tournament of each type per week, and they are numbered. The first number
// belongs to the first week of 1970.
TournamentDate TournamentDate::Get(TournamentTypes type, int number) {
    const Plan& plan = plans[static_cast<int>(type)];
    const std::int64_t start = firstMonday + (number - plan.firstNumber) * week + plan.start, end = start + plan.length;
    // In the "EOC" tournament, players from all over the world compete. So it begins everywhere at the same moment.
    const bool isWorldwide = type == TournamentTypes::UserEOC;
    if (isWorldwide) return {type, number, start, end};
    return {type, number, ToUtc(start), ToUtc(end)};   // the others begin at the same time of the day in each time zone
}

TournamentDate TournamentDate::FindRunningOrNext(TournamentTypes type, std::int64_t time) {
    // The search starts two weeks earlier, with a tournament that is certainly over.
    int number = plans[static_cast<int>(type)].firstNumber + static_cast<int>(time / week) - 2;
    while (Get(type, number).end <= time) ++number;
    return Get(type, number);
}

TournamentDate TournamentDate::FindRunningOrLast(TournamentTypes type, std::int64_t time) {
    const TournamentDate next = FindRunningOrNext(type, time);
    return next.IsRunning(time) ? next : Get(type, next.number - 1);
}

}  // namespace Services
