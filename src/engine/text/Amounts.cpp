#include "engine/text/Amounts.h"

#include <algorithm>

#include "engine/text/Markup.h"

namespace Engine {
namespace {

constexpr std::string_view digitSpace = "<size=80%>\u00a0</size>";   // separates groups of digits
constexpr std::size_t maxDigits = 15;

bool IsDigit(char letter) { return letter >= '0' && letter <= '9'; }
bool IsLetterOrDigit(char letter) { return std::isalnum(static_cast<unsigned char>(letter)); }

// Returns true if a number continues with decimals, such as ".95" in "14012.95". Such numbers stay as they are: the German way to
// group their digits, "14.012.95", would look like more than a million.
bool StartsWithDecimals(std::string_view after) { return after.size() > 1 && after[0] == '.' && IsDigit(after[1]); }

// Returns true if a number after this text is an amount, whose digits should be grouped. For example, "x1500" contains
// an amount, and "#2767" is a rank, but "Bernd1986" is a name and "1-5020" an error code.
bool CanPrecedeAmount(std::string_view before) {
    const bool isRank = before == "#";
    if (before.empty() || isRank) return true;
    if (before.ends_with(MarkedText::noAmount)) return false;
    const char last = before.back();
    const bool isTimes = last == 'x' && (before.size() == 1 || !IsLetterOrDigit(before[before.size() - 2]));
    return isTimes || (!IsLetterOrDigit(last) && std::string_view(".,:#-").find(last) == std::string_view::npos);
}

// Writes a number with a small space between its groups of digits.
std::string Write(std::string digits) {
    for (std::size_t i = digits.size(); i > 3;) digits.insert(i -= 3, digitSpace);
    return digits;
}

// Reads the digits at `at`, and moves `at` to their end. If Write() has already grouped the digits, skips the spaces between them.
std::string ReadDigits(std::string_view text, std::size_t& at) {
    std::string digits;
    while (at < text.size()) {
        if (IsDigit(text[at])) {
            digits += text[at++];
        } else if (text.substr(at).starts_with(digitSpace)) {
            at += digitSpace.size();
        } else {
            break;
        }
    }
    return digits;
}

// Reads the number at `at`, and moves `at` behind it. If it is an amount, returns it with spaces, such as "12 500". Other numbers stay
// as they are, for example those in names and error codes.
std::string ReadNumber(std::string_view text, std::size_t& at) {
    const std::size_t begin = at;
    const std::string digits = ReadDigits(text, at);   // moves `at`
    const bool isWhole = !StartsWithDecimals(text.substr(at));
    const bool canBeAmount = isWhole && digits.size() > 3 && digits.size() <= maxDigits && digits[0] != '0';
    if (!canBeAmount || !CanPrecedeAmount(text.substr(0, begin))) return std::string(text.substr(begin, at - begin));
    return Write(digits);
}

}  // namespace

// Separates the digits of all amounts in a text with small spaces, in every language: "12500" becomes "12 500". The text can contain
// tags such as <size=1200>, whose numbers aren't changed.
std::string GroupDigits(const std::string& markup) {
    const std::string_view text = markup;
    std::string result;
    std::size_t at = 0;
    while (at < text.size()) {
        if (IsDigit(text[at])) {
            result += ReadNumber(text, at);   // moves `at`
        } else if (text[at] == '<') {
            const std::size_t tagEnd = std::min(text.find('>', at), text.size() - 1) + 1;
            result += text.substr(at, tagEnd - at);
            at = tagEnd;
        } else {
            result += text[at++];
        }
    }
    return result;
}

}  // namespace Engine
