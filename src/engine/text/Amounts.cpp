#include "engine/text/Amounts.h"

#include <algorithm>

#include "engine/text/Markup.h"

namespace Engine {
namespace {

constexpr std::string_view digitSpace = "<size=80%>\u00a0</size>";   // separates groups of digits

bool IsDigit(char letter) { return letter >= '0' && letter <= '9'; }
bool IsLetterOrDigit(char letter) { return std::isalnum(static_cast<unsigned char>(letter)); }

// Returns true if a number continues with decimals, such as ".95" in "14012.95 KB". Such numbers stay as they are.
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

// Reads the number at `at`, and moves `at` behind it. If it is an amount, returns it with spaces, such as "12 500". Other numbers
// stay as they are, for example those in names and error codes.
std::string ReadNumber(std::string_view text, std::size_t& at) {
    const std::string_view before = text.substr(0, at);
    const std::string digits(text.substr(at, text.find_first_not_of("0123456789", at) - at));
    at += digits.size();
    const bool isWhole = !StartsWithDecimals(text.substr(at));
    const bool isAmount = isWhole && digits.size() > 3 && digits[0] != '0' && CanPrecedeAmount(before);
    return isAmount ? Write(digits) : digits;
}

}  // namespace

// Separates the digits of all amounts in a text with small spaces, in every language: "12500" becomes "12 500". The text can
// contain tags such as <size=1200>, whose numbers aren't changed.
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
