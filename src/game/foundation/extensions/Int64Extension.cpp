#include "game/foundation/extensions/Int64Extension.h"

#include <stdexcept>

#include "game/foundation/extensions/Translation.h"

namespace Corvex::Extension {

using Engine::Clock;
using Engine::UtcTime;

std::optional<UtcTime> Int64Extension::ToValidDateTime(std::int64_t l, bool asLocal) {
    if (!IsValidEpochMs(l)) return {};
    return ToDateTime(l, asLocal);
}

UtcTime Int64Extension::ToDateTime(std::int64_t l, bool asLocal) {
    constexpr std::int64_t firstEpochMs = -62135596800000;   // start of the year 1
    if (l < firstEpochMs || l > maxEpochMs) throw std::out_of_range("the date isn't between the years 1 and 9999");
    const UtcTime time{std::chrono::milliseconds(l)};
    if (!asLocal) return time;
    // GetLocalOffset() needs the time in UTC. So the first offset is only an estimate. It can be wrong near the start or
    // end of daylight saving time.
    const UtcTime nearby = time - Clock::GetLocalOffset(time);
    return time - Clock::GetLocalOffset(nearby);
}

std::string Int64Extension::AsTimeAgo(std::int64_t timestamp) {
    constexpr std::pair<std::int64_t, const char*> units[] = {
        {86400, "chatItem_time_days"}, {3600, "chatItem_time_hours"}, {60, "chatItem_time_minutes"}};
    const auto passed = Clock::GetUtc() - ToDateTime(timestamp, false);
    for (const auto& [seconds, key] : units) {
        if (passed > std::chrono::seconds(seconds)) return Translate(key, passed / std::chrono::seconds(seconds));
    }
    return Translate("chatItem_time_now");
}

}  // namespace Corvex::Extension
