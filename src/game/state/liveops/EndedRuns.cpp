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

// Returns true if `run` is a saved copy of the player's progress in this event or offer. `settingPath` says where the progress was
// saved while the event was running, for example "dogChallenge".
bool BelongsTo(const CorvexConfigurable& event, const std::string& settingPath, const Json& run) {
    if (!run.is_object() || run.value(pathKey, "") != settingPath) return false;
    if (run.value("id", "") != event.id || run.value("numericId", -1) != event.numericId) return false;
    // An earlier event may have had the same IDs. A run belongs to such an event if it started before this one. But the two dates
    // can differ by up to a day because of time zones.
    const std::int64_t started = run.value(startedKey, std::int64_t{0});
    const std::int64_t startOfEvent = event.start.startTimestamp.value_or(0);
    return started >= startOfEvent - 24 * hour;
}

// If the device's clock is wrong, an event or offer can end too early. So the player's progress (a "run") is kept for a while.
// Finds the run of this event if its time isn't up yet. Returns end() if there is none. `settingPath` says where the run was saved
// while the event was running.
auto FindUnfinished(auto& runs, const std::string& settingPath, const CorvexConfigurable& event) {
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    const auto isUnfinished = [&](const Json& run) {
        if (!BelongsTo(event, settingPath, run)) return false;
        const std::int64_t started = run.value(startedKey, std::int64_t{0});
        return started <= now && now < event.GetTimestamps(started).end;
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

// If the device's clock is wrong, an event can end too early. So the player's progress in it (a "run") is kept for a while. Removes
// runs that seem to have started in the future, because they have started while the clock was wrong.
void EndedRuns::RemoveFutureRuns() {
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    const auto mustRemove = [&](const Json& run) {
        if (!run.is_object()) return false;
        const bool hasStartedInFuture = now < run.value(startedKey, std::int64_t{0});
        // Perhaps the clock is wrong now, and was right before. So each run is kept for at least 12 hours.
        const bool wasKeptLongEnough = run.value(keptAtKey, now) + 12 * hour < now;
        return hasStartedInFuture && wasKeptLongEnough;
    };
    if (std::ranges::none_of(GetParsedValue(), mustRemove)) return;
    std::vector<Json> runs = GetParsedValue();
    std::erase_if(runs, mustRemove);
    SetParsedValue(runs);
}

bool EndedRuns::HasUnfinished(const std::string& settingPath, const CorvexConfigurable& event) const {
    const std::vector<Json>& runs = GetParsedValue();
    return FindUnfinished(runs, settingPath, event) != runs.end();
}

// If the device's clock is wrong, an event can end too early. So the player's progress in it (a "run") is kept in this list. Called
// when the event continues. Removes the run from the list, and returns it. Returns null if there is none, or if its time is up.
Json EndedRuns::TakeUnfinished(const std::string& settingPath, const CorvexConfigurable& event) {
    std::vector<Json> runs = GetParsedValue();
    const auto found = FindUnfinished(runs, settingPath, event);
    if (found == runs.end()) return nullptr;
    Json run = std::move(*found);
    run.erase(pathKey);   // only the list needs this entry and the next one
    run.erase(keptAtKey);
    runs.erase(found);
    SetParsedValue(runs);
    return run;
}

}  // namespace Corvex
