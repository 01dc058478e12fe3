#include "sdk/common/extensions/StringCase.h"

#include <unicode/uchar.h>
#include <unicode/unistr.h>

#include <algorithm>

namespace Vantor::CommonSdk {
namespace {

// Converts UTF-8 to Unicode characters, so that each letter is a single element.
std::u32string Decode(std::string_view text) {
    const auto units = icu::UnicodeString::fromUTF8({text.data(), static_cast<int32_t>(text.size())});
    std::u32string letters;
    for (int i = 0; i < units.length(); i = units.moveIndex32(i, 1)) letters += static_cast<char32_t>(units.char32At(i));
    return letters;
}

std::string Encode(const std::u32string& letters) {
    icu::UnicodeString units;
    for (char32_t letter : letters) units.append(static_cast<UChar32>(letter));
    std::string text;
    return units.toUTF8String(text);
}

bool IsSeparator(char32_t letter) { return u_isUWhiteSpace(letter) || letter == '_' || letter == '-'; }

// Splits a name such as "userId", "user_id" or "user 1" into its words. A word ends at a separator, between letters and digits, and
// before most capitals. If the text begins with a separator and a small letter, the separator stays: "_id" is one word.
std::vector<std::u32string> FindWords(std::string_view text) {
    std::u32string letters = Decode(text);
    while (!letters.empty() && u_isUWhiteSpace(letters.back())) letters.pop_back();
    letters.erase(letters.begin(), std::ranges::find_if_not(letters, u_isUWhiteSpace));
    if (letters.empty()) return {};

    std::vector<std::u32string> words;
    std::size_t wordStart = 0;
    std::size_t separators = 0;   // the number of separators directly before the current letter
    bool wasDigit = u_isdigit(letters[0]), wasUpperOrDigit = u_isupper(letters[0]) || wasDigit;
    // True from the first capital that follows a small letter. So "ID" is one word, but "userID" is three: "user", "I" and "D".
    bool capitalsStartWords = false;
    for (std::size_t i = 1; i < letters.size(); ++i) {
        if (IsSeparator(letters[i])) {
            ++separators;
            continue;
        }
        const bool isDigit = u_isdigit(letters[i]), isUpper = u_isupper(letters[i]);
        if (isUpper && !wasUpperOrDigit) capitalsStartWords = true;
        const bool isNewWord = separators > 0 || isDigit != wasDigit || (isUpper && capitalsStartWords);
        if (isNewWord) {
            words.push_back(letters.substr(wordStart, i - separators - wordStart));
            wordStart = i;
        }
        separators = 0;
        wasDigit = isDigit;
        wasUpperOrDigit = isUpper || isDigit;
    }
    words.push_back(letters.substr(wordStart, letters.size() - separators - wordStart));
    return words;
}

void Capitalize(std::u32string& word) {
    if (!word.empty()) word[0] = u_toupper(word[0]);
}

}  // namespace

std::vector<std::string> WordBreaks(std::string_view text) {
    std::vector<std::string> words;
    for (auto& word : FindWords(text)) words.push_back(Encode(word));
    return words;
}

// Writes a name in another way, for example "userId" as "USER_ID".
std::string ToCase(std::string_view text, StringCase newCase) {
    using enum StringCase;
    const bool hasUnderscores = newCase == LowerSnakeCase || newCase == UpperSnakeCase || newCase == CamelSnakeCase;
    const bool isCapitalized = newCase == LowerCamelCase || newCase == UpperCamelCase || newCase == CamelSnakeCase;
    std::u32string name;
    for (auto& word : FindWords(text)) {
        std::ranges::transform(word, word.begin(), newCase == UpperSnakeCase ? u_toupper : u_tolower);
        if (isCapitalized) Capitalize(word);
        if (hasUnderscores && !name.empty()) name += '_';
        name += word;
    }
    if (newCase == LowerCamelCase && !name.empty()) name[0] = u_tolower(name[0]);
    return Encode(name);
}

// Finds out how a name is written, for example "userId" in LowerCamelCase. Returns an empty optional if it fits several cases or
// none.
std::optional<StringCase> FindStringCase(std::string_view text) {
    const std::u32string letters = Decode(text);
    bool hasUpper = false, hasLower = false, hasUnderscore = false;
    for (char32_t letter : letters) {
        if (letter != '_' && !u_isupper(letter) && !u_islower(letter)) return std::nullopt;
        hasUnderscore |= letter == '_';
        hasUpper |= static_cast<bool>(u_isupper(letter));
        hasLower |= static_cast<bool>(u_islower(letter));
    }
    if (!hasUnderscore) {
        if (!hasUpper || !hasLower) return std::nullopt;
        return u_isupper(letters[0]) ? StringCase::UpperCamelCase : StringCase::LowerCamelCase;
    }
    if (!hasUpper && !hasLower) return std::nullopt;
    if (!hasUpper) return StringCase::LowerSnakeCase;
    if (!hasLower) return StringCase::UpperSnakeCase;
    for (std::size_t i = 0; i < letters.size(); ++i) {   // only the first letter of each word must be a capital
        const bool isFirst = i == 0 || letters[i - 1] == '_';
        if (letters[i] != '_' && isFirst != static_cast<bool>(u_isupper(letters[i]))) return std::nullopt;
    }
    return StringCase::CamelSnakeCase;
}

}  // namespace Vantor::CommonSdk
