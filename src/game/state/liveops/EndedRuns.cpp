#include "game/state/liveops/EndedRuns.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "game/config/liveops/CorvexConfigurable.h"

namespace Corvex {

template class JsonSetting<std::vector<Engine::Json>>;

using Engine::Json;

namespace {

constexpr const char *pathKey = "state", *keptAtKey = "kept", *startedKey = "startedTimestamp";
constexpr std::int64_t hour = 3'600'000;

// If the device's clock was wrong, an event or offer may have ended too early. Finds the saved copy of such a run, so that the
// caller can resume it. Returns end() if there is none. `settingPath` says where the run was saved while it was active.
auto FindUnfinished(auto& runs, const std::string& settingPath, const CorvexConfigurable& record) {
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    const auto isUnfinished = [&](const Json& run) {
        if (!run.is_object() || run.value(pathKey, "") != settingPath) return false;
        if (run.value("id", "") != record.id || run.value("numericId", -1) != record.numericId) return false;
        const std::int64_t started = run.value(startedKey, std::int64_t{0});
        // The configuration may have reused the same IDs for a new event since then. Time zones can differ by up to a day.
        const bool belongsToEarlierEvent = started < record.start.startTimestamp.value_or(0) - 24 * hour;
        if (belongsToEarlierEvent) return false;
        return started <= now && now < record.GetTimestamps(started).end;
    };
    return std::ranges::find_if(runs, isUnfinished);
}

}  // namespace

// Keeps a copy of an event or offer that ends because of the date, so that it can resume if the date was wrong.
void EndedRuns::Keep(const std::string& settingPath, Json run) {
    constexpr std::size_t maxRuns = 24;   // more than can end at the same time
    run[pathKey] = settingPath;
    run[keptAtKey] = Engine::Clock::GetUnixMilliseconds();
    std::vector<Json> runs = GetParsedValue();
    if (runs.size() >= maxRuns) runs.erase(runs.begin());
    runs.push_back(std::move(run));
    SetParsedValue(runs);
}

// Drops saved copies of events and offers whose start date lies in the future, because that date must be wrong. But it may also be
// the device's current date that is wrong. So each copy is kept for at least 12 hours.
void EndedRuns::RemoveFutureRuns() {
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    const auto isWrong = [&](const Json& run) {
        if (!run.is_object()) return false;
        const std::int64_t keptSince = run.value(keptAtKey, now);   // Keep() has saved this time
        const bool wasKeptLongEnough = keptSince + 12 * hour < now;
        const bool isStartInFuture = now < run.value(startedKey, std::int64_t{0});
        return wasKeptLongEnough && isStartInFuture;
    };
    if (std::ranges::none_of(GetParsedValue(), isWrong)) return;
    std::vector<Json> runs = GetParsedValue();
    std::erase_if(runs, isWrong);
    SetParsedValue(runs);
}

bool EndedRuns::HasUnfinished(const std::string& settingPath, const CorvexConfigurable& record) const {
    const std::vector<Json>& runs = GetParsedValue();
    return FindUnfinished(runs, settingPath, record) != runs.end();
}

// Removes an unfinished run from this list, and returns it as it was before Keep() added it. Returns null if there is none.
Json EndedRuns::TakeUnfinished(const std::string& settingPath, const CorvexConfigurable& record) {
    std::vector<Json> runs = GetParsedValue();
    const auto found = FindUnfinished(runs, settingPath, record);
    if (found == runs.end()) return nullptr;
    Json run = std::move(*found);
    run.erase(pathKey);
    run.erase(keptAtKey);
    runs.erase(found);
    SetParsedValue(runs);
    return run;
}

}  // namespace Corvex
