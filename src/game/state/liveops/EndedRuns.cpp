#include "game/state/liveops/EndedRuns.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "game/config/liveops/CorvexConfigurable.h"

namespace Corvex {

template class JsonSetting<std::vector<Engine::Json>>;

using Engine::Json;

namespace {

constexpr const char *stateKey = "state", *keptKey = "kept", *startedKey = "startedTimestamp";
constexpr std::int64_t hour = 3'600'000;

// Returns an iterator to the run that isn't over according to the current date, or end(). Ignores runs from before the record's
// start date, because the record has been reused for a new event since then.
auto FindOpen(auto& runs, const std::string& state, const CorvexConfigurable& record) {
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    const auto isOpen = [&](const Json& run) {
        if (!run.is_object() || run.value(stateKey, "") != state || run.value("id", "") != record.id) return false;
        const std::int64_t started = run.value(startedKey, std::int64_t{0});
        if (started < record.start.startTimestamp.value_or(0) - 24 * hour) return false;   // a day's tolerance for time zones
        return run.value("numericId", -1) == record.numericId && started <= now && now < record.GetTimestamps(started).end;
    };
    return std::ranges::find_if(runs, isOpen);
}

}  // namespace

void EndedRuns::Keep(const std::string& state, Json run) {
    constexpr std::size_t maxRuns = 24;   // more than can end at the same time
    run[stateKey] = state;
    run[keptKey] = Engine::Clock::GetUnixMilliseconds();
    std::vector<Json> runs = GetParsedValue();
    if (runs.size() >= maxRuns) runs.erase(runs.begin());
    runs.push_back(std::move(run));
    SetParsedValue(runs);
}

// Drops runs with a start date in the future, because that date must be wrong. Keeps them for 12 hours, in case the device's
// current date is wrong instead.
void EndedRuns::RemoveFutureRuns() {
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    const auto isWrong = [&](const Json& run) {
        return run.is_object() && run.value(keptKey, now) + 12 * hour < now && now < run.value(startedKey, std::int64_t{0});
    };
    if (std::ranges::none_of(GetParsedValue(), isWrong)) return;
    std::vector<Json> runs = GetParsedValue();
    std::erase_if(runs, isWrong);
    SetParsedValue(runs);
}

bool EndedRuns::HasOpen(const std::string& state, const CorvexConfigurable& record) const {
    const std::vector<Json>& runs = GetParsedValue();
    return FindOpen(runs, state, record) != runs.end();
}

Json EndedRuns::TakeOpen(const std::string& state, const CorvexConfigurable& record) {
    std::vector<Json> runs = GetParsedValue();
    const auto found = FindOpen(runs, state, record);
    if (found == runs.end()) return nullptr;
    Json run = std::move(*found);
    run.erase(stateKey);
    run.erase(keptKey);
    runs.erase(found);
    SetParsedValue(runs);
    return run;
}

}  // namespace Corvex
