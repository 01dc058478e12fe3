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
    std::string ToText() const;   // ">=1.2.3"
    bool operator==(const Comparator&) const = default;

    Operator type;
    Version version;
};

// Comparators that must all hold. A pre-release must be meant: one of them has to name a pre-release of the same version.
class ComparatorSet {
public:
    explicit ComparatorSet(std::string_view text);
    explicit ComparatorSet(std::vector<Comparator> comparators) : comparators(std::move(comparators)) {}

    bool IsSatisfied(const Version& version) const;
    std::optional<ComparatorSet> Intersect(const ComparatorSet& other) const;   // none if nothing is left
    std::string ToText() const;
    bool operator==(const ComparatorSet& other) const;   // in any order

private:
    std::vector<Comparator> comparators;
};

// Which versions will do: "^1.2.3 || 2.x || 3.0.0 - 3.4". Mistakes throw as those in versions do.
class Range {
public:
    explicit Range(const std::string& text);

    bool IsSatisfied(const Version& version) const;
    bool IsSatisfied(const std::string& version, bool loose = false) const;   // not by a text that is no version
    std::vector<std::string> GetSatisfying(const std::vector<std::string>& versions, bool loose = false) const;
    std::optional<std::string> GetMaxSatisfying(const std::vector<std::string>& versions, bool loose = false) const;

    Range Intersect(const Range& other) const;
    const std::string& ToText() const { return text; }
    bool operator==(const Range& other) const;   // in any order

private:
    std::string text;
    std::vector<ComparatorSet> sets;
};

}  // namespace Vantor::CommonSdk::SemVer
