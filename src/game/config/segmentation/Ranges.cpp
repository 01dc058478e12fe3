#include "game/config/segmentation/Ranges.h"

#include <algorithm>
#include <charconv>
#include <limits>

#include "engine/core/Strings.h"

namespace Corvex {

std::optional<Version> Version::Parse(std::string_view text) {
    Version version;
    const char* const end = text.data() + text.size();
    const char* at = text.data();
    int count = 0;
    for (int* part : {&version.major, &version.minor, &version.build, &version.revision}) {
        const auto [next, error] = std::from_chars(at, end, *part);
        if (error != std::errc() || *part < 0) return {};
        at = next;
        ++count;
        if (at == end) return count >= 2 ? std::optional(version) : std::nullopt;
        if (*at++ != '.') return {};
    }
    return {};
}

bool Range::IsInRange(int value) const {
    return (!min || *min <= value) && value <= max.value_or(std::numeric_limits<int>::max());
}

bool FloatRange::IsInRange(float value) const { return (!min || *min <= value) && (!max || value <= *max); }

bool LeaguesRange::IsInRange(LeagueType value) const {
    return min.value_or(LeagueType::Wood) <= value && value <= max.value_or(LeagueType::Diamond);
}

bool VersionsRange::IsInRange(const Version& value) const {
    const auto lowest = Version::Parse(min.empty() ? minVersionValue : min);
    const auto highest = Version::Parse(max.empty() ? maxVersionValue : max);
    return lowest && highest && *lowest <= value && value <= *highest;
}

bool IdRange::Matches(bool caseSensitive, std::span<const std::string> values) const {
    const auto isSame = [=](const std::string& a, const std::string& b) {
        return caseSensitive ? a == b : Engine::ToLower(a) == Engine::ToLower(b);
    };
    const bool isHit = std::ranges::any_of(values, [&](const std::string& value) {
        return !value.empty() && std::ranges::any_of(ids, [&](const std::string& id) { return isSame(id, value); });
    });
    return isHit != negated;
}

}  // namespace Corvex
