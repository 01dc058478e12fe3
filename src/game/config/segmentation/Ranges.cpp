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

// Parts of the game are only for certain players, for example for those who have bought one of the offers in a list (`ids`).
// Returns true if the player belongs to them. `values` are the player's own, here the offers that they have bought.
bool IdRange::Matches(bool caseSensitive, std::span<const std::string> values) const {
    const auto isInList = [&](const std::string& value) {
        if (value.empty()) return false;   // the player has no such value
        return std::ranges::any_of(ids, [&](const std::string& id) {
            return caseSensitive ? id == value : Engine::ToLower(id) == Engine::ToLower(value);
        });
    };
    const bool isListed = std::ranges::any_of(values, isInList);
    return negated ? !isListed : isListed;   // a negated list is for all other players
}

}  // namespace Corvex
