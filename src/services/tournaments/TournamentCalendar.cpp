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

// Converts a time from the device's time zone to UTC. The offset depends on the UTC time, because of summer time. So the first
// offset leads to an estimate, and the second one to the result.
std::int64_t ToUtc(std::int64_t local) {
    const auto getOffset = [](std::int64_t utc) {
        const Engine::UtcTime at{std::chrono::milliseconds(utc)};
        return std::chrono::milliseconds(Engine::Clock::GetLocalOffset(at)).count();
    };
    const std::int64_t estimate = local - getOffset(local);
    return local - getOffset(estimate);
}

}  // namespace

// Returns when a tournament takes place. There is one tournament of each type per week, and each one's number is higher by 1. EOC
// tournaments start everywhere at the same moment, and the others at the same local time.
TournamentDate TournamentDate::Get(TournamentTypes type, int number) {
    const Plan& plan = plans[static_cast<int>(type)];
    const std::int64_t start = firstMonday + (number - plan.firstNumber) * week + plan.start;
    const bool isInUtc = type == TournamentTypes::UserEOC;
    if (isInUtc) return {type, number, start, start + plan.length};
    return {type, number, ToUtc(start), ToUtc(start + plan.length)};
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
