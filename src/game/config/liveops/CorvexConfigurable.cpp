#include "game/config/liveops/CorvexConfigurable.h"

#include <algorithm>
#include <cctype>
#include <chrono>
#include <map>
#include <memory>
#include <stdexcept>

#include <fmt/format.h>

#include "engine/core/Clock.h"
#include "engine/core/CronSchedule.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/Log.h"
#include "game/config/liveops/TriggerConfigurable.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Int64Extension.h"

namespace Corvex {

using Engine::CronSchedule;
using Engine::UtcTime;
using Extension::DateTimeExtension;
using Extension::Int64Extension;

namespace {

// A cron schedule from the configuration. Parsing is slow, so each text is parsed only once. An error is also logged only once.
struct Schedule {
    // Parses the text, unless that was already done. An empty text means that there is no schedule.
    explicit Schedule(const std::string& text) {
        if (std::ranges::all_of(text, [](unsigned char c) { return std::isspace(c); })) return;
        static std::map<std::string, std::unique_ptr<CronSchedule>> known;
        const auto [entry, isNew] = known.try_emplace(text);
        if (isNew) entry->second = Read(text);
        cron = entry->second.get();
        isBroken = !cron;
    }

    std::optional<UtcTime> GetNext(UtcTime after) const { return cron ? cron->GetNext(after) : std::nullopt; }

    const CronSchedule* cron = nullptr;
    bool isBroken = false;

private:
    static std::unique_ptr<CronSchedule> Read(const std::string& text) {
        try {
            return std::make_unique<CronSchedule>(text);
        } catch (const std::invalid_argument& error) {
            Engine::Log::Error("The schedule '{}' can't be read: {}", text, error.what());
            return nullptr;
        }
    }
};

struct Window {
    std::optional<UtcTime> start, end;
};

// Events and offers can run regularly, for example each day from 10:00 to 12:00. `starts` contains all of these starts, and `ends`
// all ends. Returns the run that is going on now, or the next one. The start or the end is empty if it has no schedule.
Window FindWindow(const Schedule& starts, const Schedule& ends, UtcTime now) {
    const std::optional<UtcTime> nextStart = starts.GetNext(now), nextEnd = ends.GetNext(now);
    const bool isNextRunWhole = nextStart && nextEnd && *nextStart <= *nextEnd;   // nothing is running, for example at 09:00
    if (!starts.cron || !nextEnd || isNextRunWhole) return {nextStart, nextEnd};

    // The next end comes before the next start, so it probably ends a run that has already started. But a schedule can contain more
    // ends than starts. If there are ends at 12:00 and 14:00, then nothing is running at 13:00.
    const auto lastStart = DateTimeExtension::GetPreviousOccurrence(*starts.cron, *nextEnd);
    const auto lastEnd = ends.cron->GetPrevious(*nextEnd);
    const bool hasAlreadyEnded = lastStart && lastEnd && *lastStart < *lastEnd;
    if (hasAlreadyEnded && nextStart) return {nextStart, ends.GetNext(*nextStart)};   // schedules always have a next start
    return {lastStart, nextEnd};
}

// Converts a fixed date of the calendar. It can be in UTC, or in the player's local time.
std::int64_t ToUtc(const CorvexConfigurable& item, std::int64_t timestamp) {
    return item.useLocalTime ? DateTimeExtension::ToUnixMS(Int64Extension::ToDateTime(timestamp, /*asLocal=*/true)) : timestamp;
}

std::int64_t GetFixedStart(const CorvexConfigurable& item) {
    return item.start.startTimestamp ? ToUtc(item, *item.start.startTimestamp) : 0;
}

std::int64_t GetFixedEnd(const CorvexConfigurable& item) {
    return item.end.endTimestamp ? ToUtc(item, *item.end.endTimestamp) : CorvexConfigurable::never;
}

// Returns when an event or offer ends that has started for the player at `start`. Some last for a certain time. All others end at
// the next scheduled end, or at a fixed date.
std::int64_t GetEndOfRun(const CorvexConfigurable& item, const Schedule& ends, std::int64_t start) {
    if (item.end.durationInMs) {
        const std::int64_t end = start + *item.end.durationInMs;
        const bool mustEndByFixedDate = item.clampByEndDate && item.end.endTimestamp;
        return mustEndByFixedDate ? std::min(end, GetFixedEnd(item)) : end;
    }
    const auto scheduledEnd = ends.GetNext(Int64Extension::ToDateTime(start, /*asLocal=*/false));
    return scheduledEnd ? DateTimeExtension::ToUnixMS(*scheduledEnd) : GetFixedEnd(item);
}

// Returns the period in which an event or offer is planned to run: the present one, or else the next one. The start and the end
// come from repeating schedules. If there is no schedule, a fixed date is used.
CorvexConfigurable::Timestamps GetPlannedPeriod(const CorvexConfigurable& item, const Schedule& starts, const Schedule& ends) {
    const Window scheduled = FindWindow(starts, ends, Engine::Clock::GetUtc());
    return {.start = scheduled.start ? DateTimeExtension::ToUnixMS(*scheduled.start) : GetFixedStart(item),
            .end = scheduled.end ? DateTimeExtension::ToUnixMS(*scheduled.end) : GetFixedEnd(item)};
}

}  // namespace

// Returns when this event or offer starts and ends, in Unix milliseconds. If it is already running, `startedTimestamp` is the time
// when it started for this player. Otherwise, returns the period in which it is planned to run: the present one, or else the next.
CorvexConfigurable::Timestamps CorvexConfigurable::GetTimestamps(std::optional<std::int64_t> startedTimestamp) const {
    // Events can start and end regularly, for example each Monday at 10:00. Such a schedule is a text in the "cron" format.
    const Schedule startSchedule(start.startCron), endSchedule(end.endCron);
    // If the text has a mistake, the event never starts. If it is already running, it ends at once.
    const bool isBroken = startSchedule.isBroken || endSchedule.isBroken;
    if (isBroken) return {.start = startedTimestamp.value_or(never), .end = 0};
    if (startedTimestamp) return {*startedTimestamp, GetEndOfRun(*this, endSchedule, *startedTimestamp)};
    return GetPlannedPeriod(*this, startSchedule, endSchedule);
}

bool CorvexConfigurable::IsInsideDateRange() const {
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    const auto [from, to] = GetTimestamps({});
    return from <= now && now <= to;
}

// Events, offers and popups can run several times. Returns an ID for the present run. It is saved with the player's progress, so
// that the game notices when another run has started.
std::string CorvexConfigurable::GetSubId() const {
    if (!subId.empty()) return subId;   // from the configuration
    // The ID contains the date and the hour of the start. For a wheel of fortune that starts on 1 March 2024 at 10:00, it is
    // "LuckyWheel_2024030110".
    const auto startTime = Int64Extension::ToDateTime(GetStartTimestamp(), /*asLocal=*/false);
    const auto startHour = std::chrono::floor<std::chrono::hours>(startTime);
    const auto day = std::chrono::floor<std::chrono::days>(startHour);
    const std::chrono::year_month_day date(day);
    return fmt::format("{}_{:04}{:02}{:02}{:02}", GetConfigurableType(), static_cast<int>(date.year()),
                       static_cast<unsigned>(date.month()), static_cast<unsigned>(date.day()), (startHour - day).count());
}

// Returns how long the player has to wait after a run of this event. `index` is the number of runs before that one.
std::optional<int> CorvexConfigurable::GetCooldownSeconds(int index) const {
    if (!cooldown || cooldown->seconds.empty()) return {};
    return cooldown->seconds[std::min<std::size_t>(index, cooldown->seconds.size() - 1)];
}

// Events and their popups can have cooldowns. These are pauses in which they don't appear, for example after the event has run.
// Returns the longest one.
std::chrono::seconds CorvexConfigurable::GetLongestCooldown() const {
    int longest = placement.popup.cooldown.seconds.value_or(0);
    if (cooldown) {
        longest = std::max(longest, cooldown->startCooldownSeconds.value_or(0));
        for (const int seconds : cooldown->seconds) longest = std::max(longest, seconds);
    }
    return std::chrono::seconds(longest);
}

// Returns true if the popup of this event or offer may open again on this occasion, to remind the player of it.
bool CorvexConfigurable::IsValidPlacement(Placements where) const {
    const PlacementData::ReminderData& reminder = placement.popup.reminder;
    switch (where) {
        case Placements::MenuOnetime: return reminder.onMenuOnce == true;   // on the map, but only once
        case Placements::Foreground: return reminder.foreground == true;    // on the map
        case Placements::OpenShop: return reminder.shop.open == true;
        case Placements::CloseShopNoBuy: return reminder.shop.closeShopNoBuy == true;
        case Placements::CloseShopBuy: return reminder.shop.closeShopBuy == true;
        default: return false;
    }
}

// Returns the key under which the state of an offer is saved. Keeps all keys, so that callers can use references to them.
const std::string& TriggerConfigurable::GetKey(int numericId, int variantId) {
    static std::map<std::pair<int, int>, std::string> keys;
    std::string& key = keys[{numericId, variantId}];
    if (key.empty()) key = fmt::format("{}-{}", numericId, variantId);
    return key;
}

}  // namespace Corvex

template const Engine::JsonType& Engine::GetJsonType<std::vector<Corvex::AutoPopup>>();
