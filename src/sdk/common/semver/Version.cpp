#include "sdk/common/semver/Version.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>
#include <vector>

#include <fmt/format.h>

namespace Vantor::CommonSdk::SemVer {
namespace {

bool IsBlank(char letter) { return std::isspace(static_cast<unsigned char>(letter)); }
bool IsDigit(char letter) { return letter >= '0' && letter <= '9'; }
bool IsWordPart(char letter) { return std::isalnum(static_cast<unsigned char>(letter)) || letter == '-' || letter == '.'; }

// Reads a text piece by piece.
struct Reader {
    std::string_view rest;

    // Removes characters from the beginning of the text as long as they pass the test, and returns them.
    template <class Test>
    std::string_view TakeWhile(Test test) {
        const auto end = std::ranges::find_if_not(rest, test);
        const auto taken = rest.substr(0, end - rest.begin());
        rest.remove_prefix(taken.size());
        return taken;
    }
    bool Take(char letter) {
        if (!rest.starts_with(letter)) return false;
        rest.remove_prefix(1);
        return true;
    }
};

// The text must only have digits. Throws a std::overflow_error if the number is too large.
int ToNumber(std::string_view digits) {
    int number = 0;
    if (std::from_chars(digits.data(), digits.data() + digits.size(), number).ec == std::errc()) return number;
    throw std::overflow_error("version number too large: " + std::string(digits));
}

// A part of a pre-release: "beta.2" consists of a word and a number, which are compared in different ways.
struct Identifier {
    // Reads one part of a pre-release such as "beta.2", where "beta" is a word, and "2" is a number. Numbers can have a sign, as in
    // "+5" or "-0". But negative numbers count as words, and so do numbers that are too large for an int.
    explicit Identifier(std::string_view part) : text(part) {
        std::string_view digits = part;
        const bool hasAllowedSign = part.starts_with('+') || part == "-0";   // "-0" isn't negative
        if (hasAllowedSign) digits.remove_prefix(1);
        const bool hasOnlyDigits = !digits.empty() && std::ranges::all_of(digits, IsDigit);
        isNumeric = hasOnlyDigits && std::from_chars(digits.data(), digits.data() + digits.size(), number).ec == std::errc();
    }
    std::string ToCleanText() const { return isNumeric ? std::to_string(number) : text; }

    std::string text;
    bool isNumeric;
    int number = 0;
};

// Splits a pre-release such as "beta.2" at its dots.
std::vector<Identifier> GetIdentifiers(std::string_view text) {
    std::vector<Identifier> identifiers;
    while (true) {
        const auto dot = text.find('.');
        identifiers.emplace_back(text.substr(0, dot));
        if (dot == text.npos) return identifiers;
        text.remove_prefix(dot + 1);
    }
}

std::string Clean(std::string_view preRelease) {
    std::string clean;
    for (auto& identifier : GetIdentifiers(preRelease)) clean += '.' + identifier.ToCleanText();
    return clean.substr(1);
}

std::weak_ordering Compare(const Identifier& a, const Identifier& b) {
    if (a.isNumeric != b.isNumeric) return a.isNumeric ? std::weak_ordering::less : std::weak_ordering::greater;
    return a.isNumeric ? std::weak_ordering(a.number <=> b.number) : a.text <=> b.text;
}

}  // namespace

// Parses a version such as "1.2.3-beta.2+build" or "v1.2.3". If `loose` is true, some mistakes are allowed: leading zeros, a "=" at
// the beginning, and a missing "-" before the pre-release.
Version::Version(std::string input, bool loose) : text(std::move(input)) {
    const auto fail = [&] { throw std::invalid_argument("Invalid version string: " + text); };
    Reader reader{text};
    reader.TakeWhile([loose](char letter) { return IsBlank(letter) || (loose && (letter == 'v' || letter == '=')); });
    if (!loose) reader.Take('v');
    std::string_view numbers[3];
    for (int i = 0; i < 3; ++i) {
        if (i > 0 && !reader.Take('.')) fail();
        numbers[i] = reader.TakeWhile(IsDigit);
        const bool hasLeadingZero = numbers[i].size() > 1 && numbers[i][0] == '0';
        if (numbers[i].empty() || (hasLeadingZero && !loose)) fail();
    }
    const bool hasDash = reader.Take('-');
    const auto preReleaseText = reader.TakeWhile(IsWordPart);
    if (hasDash && preReleaseText.empty()) fail();               // "1.2.3-"
    if (!hasDash && !preReleaseText.empty() && !loose) fail();   // "1.2.3beta"
    if (reader.Take('+')) {
        build = reader.TakeWhile(IsWordPart);
        if (build->empty()) fail();
    }
    reader.TakeWhile(IsBlank);
    if (!reader.rest.empty()) fail();

    major = ToNumber(numbers[0]);
    minor = ToNumber(numbers[1]);
    patch = ToNumber(numbers[2]);
    if (preReleaseText.empty()) return;
    preRelease = Clean(preReleaseText);
    const bool hasUncleanNumber = *preRelease != preReleaseText;   // for example "beta.02", which has become "beta.2"
    if (hasUncleanNumber && !loose) {
        throw std::invalid_argument("Invalid pre-release version: " + std::string(preReleaseText));
    }
}

// Tells which version is newer. A version such as "1.2.3-beta+a" has three numbers, the pre-release "beta" and the build "a". The
// build counts more than the pre-release, so "1.0.0-beta+b" is newer than "1.0.0+a". The semver standard ignores the build instead.
std::weak_ordering Version::operator<=>(const Version& other) const {
    for (const auto part : {&Version::major, &Version::minor, &Version::patch}) {
        if (this->*part != other.*part) return this->*part <=> other.*part;
    }
    if (build != other.build) return build <=> other.build;
    return ComparePreReleases(preRelease, other.preRelease);
}

std::string Version::ToCleanText() const {
    return fmt::format("{}.{}.{}{}{}", major, minor, patch, preRelease ? '-' + Clean(*preRelease) : "",
                       build ? '+' + *build : "");
}

// Compares pre-releases such as "beta.2" part by part. If one begins with all parts of the other, the longer one is greater.
std::weak_ordering ComparePreReleases(const std::optional<std::string>& a, const std::optional<std::string>& b) {
    if (!a || !b) return !a <=> !b;   // a release, which has none, is greater
    const auto first = GetIdentifiers(*a), second = GetIdentifiers(*b);
    for (std::size_t i = 0; i < std::min(first.size(), second.size()); ++i) {
        if (const auto order = Compare(first[i], second[i]); order != 0) return order;
    }
    return first.size() <=> second.size();
}

// Reads a version that can be incomplete, such as "1.2", "1.x" or "*". It stands for all versions that begin with its numbers. An
// empty text stands for any version.
PartialVersion::PartialVersion(std::string_view text) {
    if (std::ranges::all_of(text, IsBlank)) return;
    const auto fail = [text] { throw std::invalid_argument(fmt::format("Invalid version string: \"{}\"", text)); };
    Reader reader{text};
    reader.TakeWhile([](char letter) { return IsBlank(letter) || letter == 'v' || letter == '='; });

    std::string_view numbers[3];   // empty if the number is missing or "x"
    int count = 0;
    do {
        numbers[count] = reader.TakeWhile(IsDigit);
        const bool isNumberOrX = !numbers[count].empty() || reader.Take('x') || reader.Take('X') || reader.Take('*');
        if (!isNumberOrX) fail();
        ++count;
    } while (count < 3 && reader.Take('.'));

    if (count == 3) {   // a pre-release and a build can only follow after three parts, as in "1.2.3-beta+a"
        if (reader.rest.starts_with('.')) fail();   // "1.2.3.4" isn't a version; the pre-release itself can contain dots
        reader.Take('-');                           // can be missing, as in "1.2.3beta"
        const auto preReleaseText = reader.TakeWhile(IsWordPart);
        if (!preReleaseText.empty()) preRelease = preReleaseText;
        if (reader.Take('+')) reader.TakeWhile(IsWordPart);   // ignores the build
    }
    if (!reader.rest.empty()) fail();
    std::optional<int>* const parts[] = {&major, &minor, &patch};
    for (int i = 0; i < 3; ++i) {
        if (!numbers[i].empty()) *parts[i] = ToNumber(numbers[i]);
    }
}

}  // namespace Vantor::CommonSdk::SemVer
