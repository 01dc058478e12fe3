#include "game/config/segmentation/Ranges.h"

#include <algorithm>
#include <charconv>
#include <limits>

#include "engine/core/Strings.h"

namespace Corvex {

// Reads a version such as "14.3.0". It must have two to four numbers. Otherwise returns an empty value.
std::optional<Version> Version::Parse(std::string_view text) {
    Version version;
    const char* const end = text.data() + text.size();
    const char* position = text.data();
    int count = 0;
    for (int* part : {&version.major, &version.minor, &version.build, &version.revision}) {
        const auto [next, error] = std::from_chars(position, end, *part);
        if (error != std::errc() || *part < 0) return {};
        position = next;
        ++count;
        if (position == end) return count >= 2 ? std::optional(version) : std::nullopt;
        if (*position != '.') return {};
        ++position;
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

// Returns true if any of the player's values, such as the offers they have bought, is in the list of this rule. A negated rule is
// for all players whose values aren't in the list.
bool IdRange::Matches(bool caseSensitive, std::span<const std::string> values) const {
    const auto isSame = [=](const std::string& a, const std::string& b) {
        return caseSensitive ? a == b : Engine::ToLower(a) == Engine::ToLower(b);
    };
    const bool isListed = std::ranges::any_of(values, [&](const std::string& value) {
        return !value.empty() && std::ranges::any_of(ids, [&](const std::string& id) { return isSame(id, value); });
    });
    return isListed != negated;
}

}  // namespace Corvex
