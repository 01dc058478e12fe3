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
// Returns the first version that comes after all those that `version` stands for: 1.3.0 for "1.2", and 2.0.0 for "1".
Version GetNext(const PartialVersion& version) {
    return version.minor ? Version(*version.major, Next(*version.minor), 0) : GetNextMajor(version);
}

Comparators ExpandTilde(const PartialVersion& from) {
    return {{GreaterThanOrEqual, from.ToZeroVersion()}, {LessThan, GetNext(from)}};
}

// Allows all changes after the first number that isn't 0: "^1.2.3" ends before 2.0.0, and "^0.2.3" before 0.3.0.
Comparators ExpandCaret(const PartialVersion& from) {
    const bool isMajor = *from.major > 0 || !from.minor;
    const bool isMinor = !isMajor && (*from.minor > 0 || !from.patch);
    const Version end = isMajor ? GetNextMajor(from) : isMinor ? GetNext(from) : Version(0, 0, Next(*from.patch));
    return {{GreaterThanOrEqual, from.ToZeroVersion()}, {LessThan, end}};
}

Comparators ExpandHyphen(const PartialVersion& from, const PartialVersion& to) {
    Comparators both = {{GreaterThanOrEqual, from.ToZeroVersion()}};
    if (to.IsFull()) {
        both.push_back({LessThanOrEqual, to.ToZeroVersion()});
    } else if (to.major) {
        both.push_back({LessThan, GetNext(to)});
    }
    return both;
}

Comparators ExpandX(const PartialVersion& version) {
    if (!version.major) return {{GreaterThanOrEqual, version.ToZeroVersion()}};
    return ExpandTilde(version);
}

Comparator ExpandPrimitive(Comparator::Operator type, const PartialVersion& version) {
    if (version.IsFull()) return {type, version.ToZeroVersion()};
    if (type == GreaterThan) {
        return version.major ? Comparator{GreaterThanOrEqual, GetNext(version)} : Comparator{LessThan, {0, 0, 0}};
    }
    if (type == LessThanOrEqual) {
        return version.major ? Comparator{LessThan, GetNext(version)} : Comparator{GreaterThanOrEqual, {0, 0, 0}};
    }
    return {type, version.ToZeroVersion()};
}

Comparator::Operator ReadOperator(const std::string& text) {
    static const std::map<std::string, Comparator::Operator> operators = {
        {"", Equal}, {"=", Equal}, {"<", LessThan}, {"<=", LessThanOrEqual}, {">", GreaterThan}, {">=", GreaterThanOrEqual}};
    const auto found = operators.find(text);
    if (found == operators.end()) throw std::invalid_argument("Invalid comparator type: " + text);
    return found->second;
}

PartialVersion ReadWithMajor(std::string_view text) {
    const PartialVersion version(text);
    if (!version.major) throw std::invalid_argument("missing version number after '~' or '^'");
    return version;
}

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

    Comparators Parse() {
        while (!rest.empty()) {
            const auto before = rest.size();
            ReadHyphen();
            ReadMarked('~', ExpandTilde);
            ReadMarked('^', ExpandCaret);
            ReadX();
            ReadPrimitive();
            if (rest.size() == before) {
                throw std::invalid_argument(fmt::format("Invalid range specification: \"{}\"", whole));
            }
        }
        return std::move(found);
    }

private:
    static std::string_view Take(std::string_view& from, bool (*test)(char)) {
        const auto end = std::ranges::find_if_not(from, test);
        const auto taken = from.substr(0, end - from.begin());
        from.remove_prefix(taken.size());
        return taken;
    }
    static std::string_view TakeBlanks(std::string_view& from) {
        return Take(from, [](char letter) { return blanks.find(letter) != blanks.npos; });
    }
    static std::string_view TakeVersion(std::string_view& from) {
        return Take(from, [](char letter) {
            return std::isalnum(static_cast<unsigned char>(letter)) ||
                   std::string_view("-+.*").find(letter) != std::string_view::npos;
        });
    }
    static bool TakeMark(std::string_view& from, char mark) {
        TakeBlanks(from);
        if (!from.starts_with(mark)) return false;
        from.remove_prefix(1);
        TakeBlanks(from);
        return true;
    }

    void Accept(std::string_view after, const Comparators& comparators) {
        TakeBlanks(after);
        rest = after;
        found.insert(found.end(), comparators.begin(), comparators.end());
    }

    void ReadHyphen() {
        auto at = rest;
        TakeBlanks(at);
        const auto from = TakeVersion(at);
        if (from.empty() || TakeBlanks(at).empty() || !at.starts_with('-')) return;
        at.remove_prefix(1);
        if (TakeBlanks(at).empty()) return;
        const auto to = TakeVersion(at);
        const auto first = TryRead(from), last = TryRead(to);
        if (!to.empty() && first && last) Accept(at, ExpandHyphen(*first, *last));
    }

    void ReadMarked(char mark, Comparators (*expand)(const PartialVersion&)) {
        auto at = rest;
        if (!TakeMark(at, mark)) return;
        const auto version = TakeVersion(at);
        if (!version.empty()) Accept(at, expand(ReadWithMajor(version)));
    }

    void ReadX() {
        auto at = rest;
        TakeMark(at, '=');
        const auto text = TakeVersion(at);
        const auto version = TryRead(text);
        if (!text.empty() && version && !version->IsFull()) Accept(at, ExpandX(*version));
    }

    void ReadPrimitive() {
        auto at = rest;
        TakeBlanks(at);
        const std::string type(Take(at, [](char letter) { return letter == '=' || letter == '<' || letter == '>'; }));
        TakeBlanks(at);
        const auto version = TakeVersion(at);
        if (!version.empty()) Accept(at, {ExpandPrimitive(ReadOperator(type), PartialVersion(version))});
    }

    std::string_view whole, rest;
    Comparators found;
};

template <class T>
bool HaveSameElements(const std::vector<T>& a, const std::vector<T>& b) {
    const auto holdsAll = [](auto& all, auto& wanted) {
        return std::ranges::all_of(wanted, [&](auto& each) { return std::ranges::find(all, each) != all.end(); });
    };
    return holdsAll(a, b) && holdsAll(b, a);
}

std::optional<Version> TryReadVersion(const std::string& text, bool loose) {
    try {
        return Version(text, loose);
    } catch (const std::invalid_argument&) {
        return std::nullopt;
    }
}

}  // namespace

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

bool Comparator::Intersects(const Comparator& other) const {
    if (version > other.version) return IsUpper() || other.IsLower();
    if (version < other.version) return IsLower() || other.IsUpper();
    const auto isInclusive = [](const Comparator& each) { return each.type != LessThan && each.type != GreaterThan; };
    return (isInclusive(*this) && isInclusive(other)) || (IsUpper() && other.IsUpper()) || (IsLower() && other.IsLower());
}

std::string Comparator::ToText() const {
    constexpr const char* names[] = {"=", "<", "<=", ">", ">="};
    return names[static_cast<int>(type)] + version.ToText();
}

ComparatorSet::ComparatorSet(std::string_view text) {
    const auto trimmed = Engine::Trim(text);
    comparators = Parser(trimmed.empty() ? "*" : trimmed).Parse();
}

bool ComparatorSet::IsSatisfied(const Version& version) const {
    const auto allowsPreRelease = [&](const Comparator& each) {
        return each.version.GetPreRelease() && each.version.GetBaseVersion() == version.GetBaseVersion();
    };
    return std::ranges::all_of(comparators, [&](auto& each) { return each.IsSatisfied(version); }) &&
           (!version.GetPreRelease() || std::ranges::any_of(comparators, allowsPreRelease));
}

std::optional<ComparatorSet> ComparatorSet::Intersect(const ComparatorSet& other) const {
    const Comparator *lower = nullptr, *upper = nullptr, *equal = nullptr;
    for (auto* set : {this, &other}) {
        for (auto& each : set->comparators) {
            if (each.IsLower()) {
                if (!lower || each.version > lower->version) lower = &each;
            } else if (each.IsUpper()) {
                if (!upper || each.version < upper->version) upper = &each;
            } else if (!equal) {
                equal = &each;
            } else if (each.version != equal->version) {
                return std::nullopt;
            }
        }
    }
    if (lower && upper && !lower->Intersects(*upper)) return std::nullopt;
    Comparators both;
    for (auto* bound : {lower, upper}) {
        if (!bound) continue;
        if (equal && !bound->IsSatisfied(equal->version)) return std::nullopt;
        both.push_back(*bound);
    }
    if (equal) return ComparatorSet({*equal});
    return both.empty() ? std::nullopt : std::optional(ComparatorSet(both));
}

std::string ComparatorSet::ToText() const {
    std::string text;
    for (auto& each : comparators) text += (text.empty() ? "" : " ") + each.ToText();
    return text;
}

bool ComparatorSet::operator==(const ComparatorSet& other) const { return HaveSameElements(comparators, other.comparators); }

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

Range Range::Intersect(const Range& other) const {
    Range both("<0.0.0");   // satisfied by no version
    std::vector<ComparatorSet> common;
    std::string names;
    for (auto& mine : sets) {
        for (auto& theirs : other.sets) {
            const auto set = mine.Intersect(theirs);
            if (!set) continue;
            names += (names.empty() ? "" : " || ") + set->ToText();
            common.push_back(*set);
        }
    }
    if (common.empty()) return both;
    both.text = names;
    both.sets = std::move(common);
    return both;
}

bool Range::operator==(const Range& other) const { return HaveSameElements(sets, other.sets); }

}  // namespace Vantor::CommonSdk::SemVer
