#include "game/foundation/extensions/Int64Extension.h"

#include <stdexcept>

#include "game/foundation/extensions/Translation.h"

namespace Corvex::Extension {

using Engine::Clock;
using Engine::UtcTime;

std::optional<UtcTime> Int64Extension::ToValidDateTime(std::int64_t timestamp, bool asLocal) {
    if (!IsValidEpochMs(timestamp)) return {};
    return ToDateTime(timestamp, asLocal);
}

// Converts a timestamp, in milliseconds since 1970, to a date in UTC. If `asLocal` is true, the timestamp is in the time zone of
// the phone. Throws if the date isn't between the years 1 and 9999.
UtcTime Int64Extension::ToDateTime(std::int64_t timestamp, bool asLocal) {
    constexpr std::int64_t firstEpochMs = -62135596800000;   // start of the year 1
    if (timestamp < firstEpochMs || timestamp > maxEpochMs) throw std::out_of_range("the date isn't between the years 1 and 9999");
    const UtcTime time{std::chrono::milliseconds(timestamp)};
    if (!asLocal) return time;
    // The offset between local time and UTC depends on daylight saving time, so GetLocalOffset() needs the date in UTC. That isn't
    // known yet, so estimate it first.
    const UtcTime estimate = time - Clock::GetLocalOffset(time);
    return time - Clock::GetLocalOffset(estimate);
}

// Tells how long ago something happened, in the largest unit that fits, such as "3 hours ago".
std::string Int64Extension::AsTimeAgo(std::int64_t timestamp) {
    constexpr std::pair<std::int64_t, const char*> units[] = {
        {86400, "chatItem_time_days"}, {3600, "chatItem_time_hours"}, {60, "chatItem_time_minutes"}};
    const auto passed = Clock::GetUtc() - ToDateTime(timestamp, /*asLocal=*/false);
    for (const auto& [seconds, key] : units) {
        if (passed > std::chrono::seconds(seconds)) return Translate(key, passed / std::chrono::seconds(seconds));
    }
    return Translate("chatItem_time_now");
}

}  // namespace Corvex::Extension
