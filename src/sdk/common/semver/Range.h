#pragma once

#include <vector>

#include "sdk/common/semver/Version.h"

namespace Vantor::CommonSdk::SemVer {

struct Comparator {
    enum class Operator { Equal, LessThan, LessThanOrEqual, GreaterThan, GreaterThanOrEqual };

    bool IsSatisfied(const Version& candidate) const;
    bool Intersects(const Comparator& other) const;
    bool IsLower() const { return type == Operator::GreaterThan || type == Operator::GreaterThanOrEqual; }
    bool IsUpper() const { return type == Operator::LessThan || type == Operator::LessThanOrEqual; }
    std::string ToText() const;   // for example ">=1.2.3"
    bool operator==(const Comparator&) const = default;

    Operator type;
    Version version;
};

// Comparators that must all be satisfied. A pre-release is only included if a comparator names a pre-release of the
// same version: ">=1.2.3-alpha" includes 1.2.3-beta, but not 1.3.0-beta.
class ComparatorSet {
public:
    explicit ComparatorSet(std::string_view text);
    explicit ComparatorSet(std::vector<Comparator> comparators) : comparators(std::move(comparators)) {}

    bool IsSatisfied(const Version& version) const;
    std::optional<ComparatorSet> Intersect(const ComparatorSet& other) const;   // empty if no version can satisfy both
    std::string ToText() const;
    bool operator==(const ComparatorSet& other) const;   // ignores the order

private:
    std::vector<Comparator> comparators;
};

// A set of versions, for example "^1.2.3 || 2.x || 3.0.0 - 3.4". If the text is invalid, throws the same exceptions as Version.
class Range {
public:
    explicit Range(const std::string& text);

    bool IsSatisfied(const Version& version) const;
    bool IsSatisfied(const std::string& version, bool loose = false) const;   // false if `version` is invalid
    std::vector<std::string> GetSatisfying(const std::vector<std::string>& versions, bool loose = false) const;
    std::optional<std::string> GetMaxSatisfying(const std::vector<std::string>& versions, bool loose = false) const;

    Range Intersect(const Range& other) const;
    const std::string& ToText() const { return text; }
    bool operator==(const Range& other) const;   // ignores the order

private:
    std::string text;
    std::vector<ComparatorSet> sets;
};

}  // namespace Vantor::CommonSdk::SemVer
