#include "engine/text/Amounts.h"

#include <algorithm>
#include <charconv>
#include <cstdint>

#include <unicode/dcfmtsym.h>
#include <unicode/numberformatter.h>
#include <unicode/uchar.h>

#include "engine/text/Markup.h"
#include "engine/text/TextLayout.h"

namespace Engine {
namespace {

constexpr std::string_view digitSpace = "<size=80%>\u00a0</size>";   // separates groups of digits in languages that use a space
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

// Returns an object that writes numbers as in the player's language: 12500 becomes "12,500" in English, and "12 500" in French.
icu::number::LocalizedNumberFormatter MakeFormatter() {
    UErrorCode error = U_ZERO_ERROR;
    const icu::Locale language = icu::Locale::forLanguageTag(TextLayout::GetLanguage(), error);
    icu::DecimalFormatSymbols symbols(language, error);
    constexpr auto separator = icu::DecimalFormatSymbols::kGroupingSeparatorSymbol;   // what is between "12" and "500"
    const bool isSpace = u_isUWhiteSpace(symbols.getSymbol(separator).char32At(0));
    if (isSpace) {   // ICU would use a space that is too narrow to be seen in the game
        symbols.setSymbol(separator, icu::UnicodeString::fromUTF8(digitSpace));
    }
    return icu::number::NumberFormatter::withLocale(language).symbols(symbols);
}

// Returns the same formatter until the player chooses another language.
const icu::number::LocalizedNumberFormatter& GetFormatter() {
    static int revision = -1;
    static icu::number::LocalizedNumberFormatter formatter;
    const int newRevision = TextLayout::GetLanguageRevision();
    if (revision != newRevision) {
        revision = newRevision;
        formatter = MakeFormatter();
    }
    return formatter;
}

// Writes a number with separators between its groups of digits.
std::string Write(std::int64_t number) {
    UErrorCode error = U_ZERO_ERROR;
    std::string text;
    GetFormatter().formatInt(number, error).toString(error).toUTF8String(text);
    return text;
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

// Reads the number at `at`, and moves `at` behind it. If it is an amount, returns it as in the player's language, such as "12,500".
// Other numbers stay as they are, for example those in names and error codes.
std::string ReadNumber(std::string_view text, std::size_t& at) {
    const std::size_t begin = at;
    const std::string digits = ReadDigits(text, at);   // moves `at`
    const bool isWhole = !StartsWithDecimals(text.substr(at));
    const bool canBeAmount = isWhole && digits.size() > 3 && digits.size() <= maxDigits && digits[0] != '0';
    if (!canBeAmount || !CanPrecedeAmount(text.substr(0, begin))) return std::string(text.substr(begin, at - begin));
    std::int64_t number = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), number);
    return Write(number);
}

}  // namespace

// Writes all amounts in a text as in the player's language. For example, "12500" becomes "12,500" or "12 500". The text can contain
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
