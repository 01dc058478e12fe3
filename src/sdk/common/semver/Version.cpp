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

struct Identifier {
    explicit Identifier(std::string_view text) : text(text) {
        if (this->text.starts_with('+') || this->text == "-0") text.remove_prefix(1);
        const char* end = text.data() + text.size();
        isNumeric = !text.empty() && std::ranges::all_of(text, IsDigit) &&
                    std::from_chars(text.data(), end, number).ec == std::errc();
    }
    std::string ToCleanText() const { return isNumeric ? std::to_string(number) : text; }

    std::string text;
    bool isNumeric;
    int number = 0;
};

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

Version::Version(std::string input, bool loose) : text(std::move(input)) {
    const auto refuse = [&] { throw std::invalid_argument("Invalid version string: " + text); };
    Reader reader{text};
    reader.TakeWhile([loose](char letter) { return IsBlank(letter) || (loose && (letter == 'v' || letter == '=')); });
    if (!loose) reader.Take('v');
    std::string_view numbers[3];
    for (std::string_view& digits : numbers) {
        if (&digits != numbers && !reader.Take('.')) refuse();
        digits = reader.TakeWhile(IsDigit);
        if (digits.empty() || (!loose && digits.size() > 1 && digits[0] == '0')) refuse();
    }
    const bool hasDash = reader.Take('-');
    const auto written = reader.TakeWhile(IsWordPart);
    if (hasDash ? written.empty() : !written.empty() && !loose) refuse();
    if (reader.Take('+')) {
        build = reader.TakeWhile(IsWordPart);
        if (build->empty()) refuse();
    }
    reader.TakeWhile(IsBlank);
    if (!reader.rest.empty()) refuse();

    major = ToNumber(numbers[0]);
    minor = ToNumber(numbers[1]);
    patch = ToNumber(numbers[2]);
    if (written.empty()) return;
    preRelease = Clean(written);
    if (!loose && *preRelease != written) {
        throw std::invalid_argument("Invalid pre-release version: " + std::string(written));
    }
}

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

std::weak_ordering ComparePreReleases(const std::optional<std::string>& a, const std::optional<std::string>& b) {
    if (!a || !b) return !a <=> !b;
    const auto first = GetIdentifiers(*a), second = GetIdentifiers(*b);
    for (std::size_t i = 0; i < std::min(first.size(), second.size()); ++i) {
        if (const auto order = Compare(first[i], second[i]); order != 0) return order;
    }
    return first.size() <=> second.size();
}

PartialVersion::PartialVersion(std::string_view text) {
    if (std::ranges::all_of(text, IsBlank)) return;
    const auto refuse = [text] { throw std::invalid_argument(fmt::format("Invalid version string: \"{}\"", text)); };
    Reader reader{text};
    reader.TakeWhile([](char letter) { return IsBlank(letter) || letter == 'v' || letter == '='; });
    std::string_view numbers[3];
    for (std::string_view& digits : numbers) {
        if (&digits != numbers && !reader.Take('.')) break;
        digits = reader.TakeWhile(IsDigit);
        if (digits.empty() && !reader.Take('x') && !reader.Take('X') && !reader.Take('*')) refuse();
        if (&digits != &numbers[2]) continue;
        if (reader.rest.starts_with('.')) refuse();
        reader.Take('-');
        const auto written = reader.TakeWhile(IsWordPart);
        if (!written.empty()) preRelease = written;
        if (reader.Take('+')) reader.TakeWhile(IsWordPart);
    }
    if (!reader.rest.empty()) refuse();
    std::optional<int>* const parts[] = {&major, &minor, &patch};
    for (int i = 0; i < 3; ++i) {
        if (!numbers[i].empty()) *parts[i] = ToNumber(numbers[i]);
    }
}

}  // namespace Vantor::CommonSdk::SemVer
