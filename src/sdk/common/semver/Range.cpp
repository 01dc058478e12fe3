#include "sdk/common/semver/Range.h"

#include <algorithm>
#include <limits>
#include <map>
#include <stdexcept>

#include <fmt/format.h>

#include "engine/core/Strings.h"

namespace Vantor::CommonSdk::SemVer {
namespace {

using enum Comparator::Operator;
using Comparators = std::vector<Comparator>;

constexpr std::string_view blanks = " \t\r\n\v\f";

int Next(int part) {
    if (part == std::numeric_limits<int>::max()) throw std::overflow_error("version number too large");
    return part + 1;
}

Version GetNextMajor(const PartialVersion& version) { return {Next(*version.major), 0, 0}; }
Version GetNextMinor(const PartialVersion& version) { return {*version.major, Next(*version.minor), 0}; }
// Returns the first version that comes after all those that `version` stands for: 1.3.0 for "1.2", and 2.0.0 for "1".
Version GetNext(const PartialVersion& version) { return version.minor ? GetNextMinor(version) : GetNextMajor(version); }

Comparators ExpandTilde(const PartialVersion& from) {
    return {{GreaterThanOrEqual, from.ToZeroVersion()}, {LessThan, GetNext(from)}};
}

// Returns the first version after a range such as "^1.2.3". This range includes later versions as long as the first number that
// isn't 0 stays the same. So it ends before 2.0.0, "^0.2.3" ends before 0.3.0, and "^0.0.3" ends before 0.0.4.
Version GetCaretEnd(const PartialVersion& from) {
    if (*from.major > 0 || !from.minor) return GetNextMajor(from);   // the minor version is missing in "^0", and can be any number
    if (*from.minor > 0 || !from.patch) return GetNextMinor(from);   // the patch is missing in "^0.0", and can be any number
    return {0, 0, Next(*from.patch)};
}

// Converts a range such as "^1.2.3" to comparators, here to ">=1.2.3 <2.0.0".
Comparators ExpandCaret(const PartialVersion& from) {
    return {{GreaterThanOrEqual, from.ToZeroVersion()}, {LessThan, GetCaretEnd(from)}};
}

// Converts a range such as "1.2 - 2.3" to comparators, here to ">=1.2.0 <2.4.0". An incomplete last version such as "2.3" includes
// all versions that begin with it.
Comparators ExpandHyphen(const PartialVersion& from, const PartialVersion& to) {
    Comparators both = {{GreaterThanOrEqual, from.ToZeroVersion()}};
    if (to.IsFull()) {
        both.push_back({LessThanOrEqual, to.ToZeroVersion()});
    } else if (to.major) {   // not "*", which sets no limit
        both.push_back({LessThan, GetNext(to)});
    }
    return both;
}

Comparators ExpandX(const PartialVersion& version) {
    if (!version.major) return {{GreaterThanOrEqual, version.ToZeroVersion()}};
    return ExpandTilde(version);
}

// Converts a comparison such as ">1.2" to one with a complete version. The incomplete version "1.2" stands for all versions that
// begin with it, and "*" stands for all versions.
Comparator ExpandPrimitive(Comparator::Operator type, const PartialVersion& version) {
    if (version.IsFull()) return {type, version.ToZeroVersion()};
    const bool isAny = !version.major;   // "*"
    if (type == GreaterThan) {           // ">1.2" becomes ">=1.3.0"
        const Comparator noVersion{LessThan, {0, 0, 0}};
        return isAny ? noVersion : Comparator{GreaterThanOrEqual, GetNext(version)};
    }
    if (type == LessThanOrEqual) {       // "<=1.2" becomes "<1.3.0"
        const Comparator everyVersion{GreaterThanOrEqual, {0, 0, 0}};
        return isAny ? everyVersion : Comparator{LessThan, GetNext(version)};
    }
    return {type, version.ToZeroVersion()};   // ">=1.2" becomes ">=1.2.0", and "<1.2" becomes "<1.2.0"
}

// Returns the operator before a version, such as ">=". Without one, the version must be equal.
Comparator::Operator ReadOperator(const std::string& text) {
    static const std::map<std::string, Comparator::Operator> operators = {
        {"", Equal}, {"=", Equal}, {"<", LessThan}, {"<=", LessThanOrEqual}, {">", GreaterThan}, {">=", GreaterThanOrEqual}};
    const auto found = operators.find(text);
    if (found == operators.end()) throw std::invalid_argument("Invalid comparator type: " + text);
    return found->second;
}

// Reads the version after a "~" or "^", which needs at least one number.
PartialVersion ReadVersionAfterMark(std::string_view text) {
    const PartialVersion version(text);
    if (!version.major) throw std::invalid_argument("missing version number after '~' or '^'");
    return version;
}

// Returns an empty optional if the text isn't a version.
std::optional<PartialVersion> TryRead(std::string_view text) {
    try {
        return PartialVersion(text);
    } catch (const std::invalid_argument&) {
        return std::nullopt;
    }
}

// Reads the comparators of a set from left to right.
class Parser {
public:
    explicit Parser(std::string_view text) : whole(text), rest(text) {}

    // Reads a range of versions such as "^1.2 <1.5", which consists of several conditions. Each function in the loop reads one kind
    // of condition if it comes next in the text, and removes it from `rest`. Otherwise it changes nothing.
    Comparators Parse() {
        while (!rest.empty()) {
            const auto oldSize = rest.size();
            ReadHyphen();   // must be the first, because the others would only read the "1.2" of "1.2 - 2.3"
            ReadMarked('~', ExpandTilde);
            ReadMarked('^', ExpandCaret);
            ReadX();           // an incomplete version such as "1.x"
            ReadPrimitive();   // a comparison such as ">=1.2.3", or a complete version
            const bool isInvalid = rest.size() == oldSize;   // no function could read the text
            if (isInvalid) throw std::invalid_argument(fmt::format("Invalid range specification: \"{}\"", whole));
        }
        return std::move(found);
    }

private:
    // Removes characters from the beginning of the text as long as they pass the test, and returns them.
    static std::string_view Take(std::string_view& text, bool (*test)(char)) {
        const auto end = std::ranges::find_if_not(text, test);
        const auto taken = text.substr(0, end - text.begin());
        text.remove_prefix(taken.size());
        return taken;
    }
    static std::string_view TakeBlanks(std::string_view& text) {
        return Take(text, [](char letter) { return blanks.find(letter) != blanks.npos; });
    }
    // Removes a version from the beginning of the text, and returns it. The version can be incomplete or invalid, because this
    // function only looks for its end: the first character that versions can't contain.
    static std::string_view TakeVersion(std::string_view& text) {
        const auto canBeInVersion = [](char letter) {
            constexpr std::string_view marks = "-+.*";
            return std::isalnum(static_cast<unsigned char>(letter)) || marks.find(letter) != marks.npos;
        };
        return Take(text, canBeInVersion);
    }
    // Removes a character such as "~", and the blanks around it. Returns false if the text doesn't begin with it.
    static bool TakeMark(std::string_view& text, char mark) {
        TakeBlanks(text);
        if (!text.starts_with(mark)) return false;
        text.remove_prefix(1);
        TakeBlanks(text);
        return true;
    }

    // The functions below read from a copy of `rest`. If it has what they are looking for, they call this function. It adds the
    // comparators, and removes what was read from `rest`, so that only `textAfter` is left.
    void AddAndContinueAt(const Comparators& comparators, std::string_view textAfter) {
        TakeBlanks(textAfter);
        rest = textAfter;
        found.insert(found.end(), comparators.begin(), comparators.end());
    }

    // Reads a range such as "1.2.3 - 2.3". It must have blanks around the hyphen, which can also be part of a version.
    void ReadHyphen() {
        auto remaining = rest;   // a copy, so that `rest` only changes if there is such a range
        TakeBlanks(remaining);
        const auto from = TakeVersion(remaining);
        if (from.empty() || TakeBlanks(remaining).empty() || !remaining.starts_with('-')) return;
        remaining.remove_prefix(1);
        if (TakeBlanks(remaining).empty()) return;
        const auto to = TakeVersion(remaining);
        const auto first = TryRead(from), last = TryRead(to);
        if (!to.empty() && first && last) AddAndContinueAt(ExpandHyphen(*first, *last), remaining);
    }

    // Reads a version with a mark before it, such as "~1.2". `expand` converts it to comparators.
    void ReadMarked(char mark, Comparators (*expand)(const PartialVersion&)) {
        auto remaining = rest;   // a copy, so that `rest` only changes if there is such a version
        if (!TakeMark(remaining, mark)) return;
        const auto version = TakeVersion(remaining);
        if (!version.empty()) AddAndContinueAt(expand(ReadVersionAfterMark(version)), remaining);
    }

    // Reads an incomplete version such as "1.x" or "=1.2", if it comes next in the text. It stands for all versions that begin with
    // it.
    void ReadX() {
        auto remaining = rest;   // a copy, so that `rest` stays the same if something else comes next
        TakeMark(remaining, '=');
        const auto versionText = TakeVersion(remaining);
        if (versionText.empty()) return;   // TryRead() would take an empty text for "any version"
        const auto version = TryRead(versionText);
        const bool isIncomplete = version && !version->IsFull();
        if (isIncomplete) AddAndContinueAt(ExpandX(*version), remaining);
    }

    // Reads a comparison such as ">=1.2.3" if it comes next in the text. The operator can be missing, and then the version must be
    // equal.
    void ReadPrimitive() {
        auto remaining = rest;   // a copy, so that `rest` stays the same if something else comes next
        TakeBlanks(remaining);
        const auto isOperatorPart = [](char letter) { return letter == '=' || letter == '<' || letter == '>'; };
        const std::string type(Take(remaining, isOperatorPart));
        TakeBlanks(remaining);
        const auto version = TakeVersion(remaining);
        if (version.empty()) return;
        AddAndContinueAt({ExpandPrimitive(ReadOperator(type), PartialVersion(version))}, remaining);
    }

    std::string_view whole, rest;
    Comparators found;
};

// Ignores the order of the elements, and how often each of them occurs.
template <class T>
bool HaveSameElements(const std::vector<T>& a, const std::vector<T>& b) {
    const auto holdsAll = [](auto& all, auto& wanted) {
        return std::ranges::all_of(wanted, [&](auto& each) { return std::ranges::find(all, each) != all.end(); });
    };
    return holdsAll(a, b) && holdsAll(b, a);
}

// Compares two lower bounds such as ">1.2", or two upper bounds such as "<1.2". Returns true if `bound` allows fewer versions.
bool IsStricter(const Comparator& bound, const Comparator& other) {
    if (bound.version == other.version) return bound.type == GreaterThan || bound.type == LessThan;   // not ">=" or "<="
    return bound.IsLower() ? bound.version > other.version : bound.version < other.version;
}

// Returns an empty optional if the text isn't a version. `loose` allows small mistakes, such as the leading zero in "01.2.3".
std::optional<Version> TryReadVersion(const std::string& text, bool loose) {
    try {
        return Version(text, loose);
    } catch (const std::invalid_argument&) {
        return std::nullopt;
    }
}

}  // namespace

// Tells whether a version satisfies a comparison such as ">=1.2.3".
bool Comparator::IsSatisfied(const Version& candidate) const {
    switch (type) {
        case Equal: return candidate == version;
        case LessThan: return candidate < version;
        case LessThanOrEqual: return candidate <= version;
        case GreaterThan: return candidate > version;
        case GreaterThanOrEqual: return candidate >= version;
    }
    return false;
}

// Tells whether a version can satisfy both comparators. A lower bound such as ">1.2" allows greater versions, and an upper bound
// such as "<1.2" allows smaller ones.
bool Comparator::Intersects(const Comparator& other) const {
    // If the versions differ, one comparator must reach the version of the other. For example, "<2.0" reaches the 1.0 of "=1.0".
    if (version > other.version) return IsUpper() || other.IsLower();
    if (version < other.version) return IsLower() || other.IsUpper();
    const auto isInclusive = [](const Comparator& each) { return each.type != LessThan && each.type != GreaterThan; };
    const bool doBothIncludeIt = isInclusive(*this) && isInclusive(other);
    return doBothIncludeIt || (IsUpper() && other.IsUpper()) || (IsLower() && other.IsLower());
}

std::string Comparator::ToText() const {
    constexpr const char* names[] = {"=", "<", "<=", ">", ">="};
    return names[static_cast<int>(type)] + version.ToText();
}

ComparatorSet::ComparatorSet(std::string_view text) {
    const auto trimmed = Engine::Trim(text);
    comparators = Parser(trimmed.empty() ? "*" : trimmed).Parse();
}

// Tells whether a version satisfies all comparators. Pre-releases can be unfinished, so the set only includes them if it mentions a
// pre-release of the same version: ">=1.2.3-alpha" includes 1.2.3-beta, but not 1.3.0-beta.
bool ComparatorSet::IsSatisfied(const Version& version) const {
    const bool isInRange = std::ranges::all_of(comparators, [&](auto& each) { return each.IsSatisfied(version); });
    if (!isInRange) return false;
    if (!version.GetPreRelease()) return true;
    return std::ranges::any_of(comparators, [&](const Comparator& each) {
        return each.version.GetPreRelease() && each.version.GetBaseVersion() == version.GetBaseVersion();
    });
}

// A set consists of comparators such as ">=1.2" and "<1.5", which a version must satisfy. This returns the simplest set with the
// same effect as both sets together, or an empty optional if no version can satisfy both.
std::optional<ComparatorSet> ComparatorSet::Intersect(const ComparatorSet& other) const {
    Comparators all = comparators;
    all.insert(all.end(), other.comparators.begin(), other.comparators.end());

    const auto exact = std::ranges::find(all, Equal, &Comparator::type);
    if (exact != all.end()) {   // only this version is possible, if the other comparators allow it
        const bool isAllowed = std::ranges::all_of(all, [&](auto& each) { return each.IsSatisfied(exact->version); });
        return isAllowed ? std::optional(ComparatorSet({*exact})) : std::nullopt;
    }

    const Comparator *lower = nullptr, *upper = nullptr;   // the strictest bounds, which make the others superfluous
    for (const Comparator& each : all) {
        if (each.IsLower() && (!lower || IsStricter(each, *lower))) lower = &each;
        if (each.IsUpper() && (!upper || IsStricter(each, *upper))) upper = &each;
    }
    if (lower && upper && !lower->Intersects(*upper)) return std::nullopt;
    Comparators bounds;
    if (lower) bounds.push_back(*lower);
    if (upper) bounds.push_back(*upper);
    if (bounds.empty()) return std::nullopt;   // never happens with sets that were read from a text
    return ComparatorSet(bounds);
}

std::string ComparatorSet::ToText() const {
    std::string text;
    for (auto& each : comparators) text += (text.empty() ? "" : " ") + each.ToText();
    return text;
}

bool ComparatorSet::operator==(const ComparatorSet& other) const { return HaveSameElements(comparators, other.comparators); }

// Parses a text such as "^1.2.3 || 2.x". Versions must satisfy at least one of the sets between the "||".
Range::Range(const std::string& newText) : text(newText) {
    std::string_view rest = text;
    while (true) {
        const auto end = rest.find("||");
        sets.emplace_back(rest.substr(0, end));
        if (end == rest.npos) break;
        rest.remove_prefix(end + 2);
    }
}

bool Range::IsSatisfied(const Version& version) const {
    return std::ranges::any_of(sets, [&](auto& set) { return set.IsSatisfied(version); });
}

bool Range::IsSatisfied(const std::string& version, bool loose) const {
    const auto read = TryReadVersion(version, loose);
    return read && IsSatisfied(*read);
}

// Returns those of the versions that belong to the range. Invalid versions are skipped. `loose` allows small mistakes in them, such
// as the leading zero in "01.2.3".
std::vector<std::string> Range::GetSatisfying(const std::vector<std::string>& versions, bool loose) const {
    std::vector<std::string> satisfying;
    std::ranges::copy_if(versions, std::back_inserter(satisfying),
                         [&](auto& version) { return IsSatisfied(version, loose); });
    return satisfying;
}

std::optional<std::string> Range::GetMaxSatisfying(const std::vector<std::string>& versions, bool loose) const {
    const auto satisfying = GetSatisfying(versions, loose);
    const auto greatest = std::ranges::max_element(satisfying, {}, [&](auto& version) { return Version(version, loose); });
    return greatest == satisfying.end() ? std::nullopt : std::optional(*greatest);
}

// Returns the range of all versions that belong to both ranges. A range consists of alternatives: "1.x || 3.x" contains the sets
// "1.x" and "3.x". So a version belongs to both ranges if it belongs to any set of this one, and to any set of the other.
Range Range::Intersect(const Range& other) const {
    std::vector<ComparatorSet> commonSets;
    std::string commonText;
    for (auto& set : sets) {
        for (auto& otherSet : other.sets) {
            const auto commonSet = set.Intersect(otherSet);
            if (!commonSet) continue;   // no version belongs to both sets
            commonText += (commonText.empty() ? "" : " || ") + commonSet->ToText();
            commonSets.push_back(*commonSet);
        }
    }
    Range result("<0.0.0");   // contains no version
    if (commonSets.empty()) return result;
    result.text = commonText;
    result.sets = std::move(commonSets);
    return result;
}

bool Range::operator==(const Range& other) const { return HaveSameElements(sets, other.sets); }

}  // namespace Vantor::CommonSdk::SemVer
