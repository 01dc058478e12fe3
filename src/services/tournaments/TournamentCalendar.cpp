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

std::int64_t ToUtc(std::int64_t local) {
    const auto getOffset = [](std::int64_t time) {
        const Engine::UtcTime at{std::chrono::milliseconds(time)};
        return std::chrono::milliseconds(Engine::Clock::GetLocalOffset(at)).count();
    };
    return local - getOffset(local - getOffset(local));
}

}  // namespace

TournamentDate TournamentDate::Get(TournamentTypes type, int number) {
    const Plan& plan = plans[static_cast<int>(type)];
    const std::int64_t start = firstMonday + (number - plan.firstNumber) * week + plan.start;
    if (type == TournamentTypes::UserEOC) return {type, number, start, start + plan.length};
    return {type, number, ToUtc(start), ToUtc(start + plan.length)};
}

TournamentDate TournamentDate::FindNext(TournamentTypes type, std::int64_t time) {
    int number = plans[static_cast<int>(type)].firstNumber + static_cast<int>(time / week) - 2;
    while (Get(type, number).end <= time) ++number;
    return Get(type, number);
}

TournamentDate TournamentDate::FindLast(TournamentTypes type, std::int64_t time) {
    const TournamentDate next = FindNext(type, time);
    return next.IsRunning(time) ? next : Get(type, next.number - 1);
}

}  // namespace Services
