#pragma once

#include <compare>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "game/words/TournamentTypes.h"

namespace Corvex {

// A version with two to four numbers, such as "14.3.0". A missing number is less than any other, so 1.2 < 1.2.0.
class Version {
public:
    static std::optional<Version> Parse(std::string_view text);

    auto operator<=>(const Version&) const = default;
    bool HasThreeParts() const { return build >= 0 && revision < 0; }

private:
    int major = 0, minor = 0, build = -1, revision = -1;
};

// A range that includes both bounds. If a bound is missing, there is no limit on that side.
struct Range {
    std::optional<int> min, max;

    bool IsInRange(int value) const;
};

struct FloatRange {
    std::optional<float> min, max;

    bool IsInRange(float value) const;
};

struct LeaguesRange {
    std::optional<LeagueType> min, max;   // LeagueType::None is never in range

    bool IsInRange(LeagueType value) const;
};

struct VersionsRange {
    static constexpr const char* minVersionValue = "0.0.0";
    static constexpr const char* maxVersionValue = "10000.0.0";

    std::string min, max;   // an invalid text excludes all versions

    bool IsInRange(const Version& value) const;
};

struct IdRange {
    std::vector<std::string> ids;
    bool negated = false;

    // Returns true if any of the values is in `ids`. If `negated` is set, returns the opposite. Empty values are never in `ids`.
    bool Matches(bool caseSensitive, std::span<const std::string> values) const;
    bool Matches(bool caseSensitive, const std::string& value) const { return Matches(caseSensitive, {&value, 1}); }
};

}  // namespace Corvex
