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

bool IsDigit(char32_t letter) { return u_isdigit(letter); }
bool IsUpper(char32_t letter) { return u_isupper(letter); }
bool IsSeparator(char32_t letter) { return u_isUWhiteSpace(letter) || letter == '_' || letter == '-'; }

// Converts a text from UTF-8, and removes blanks at its beginning and end.
std::u32string DecodeTrimmed(std::string_view text) {
    std::u32string letters = Decode(text);
    while (!letters.empty() && u_isUWhiteSpace(letters.back())) letters.pop_back();
    letters.erase(letters.begin(), std::ranges::find_if_not(letters, u_isUWhiteSpace));
    return letters;
}

// Splits a name such as "userId", "user_id" or "user 1" into its words. A new word starts after a separator such as "_", between a
// letter and a digit, and at a capital.
//
// But as long as all letters are capitals, they don't start words. So "USER_ID" has only two words. After the first small letter,
// each capital counts: "userID" has the words "user", "I" and "D".
std::vector<std::u32string> FindWords(std::string_view text) {
    const std::u32string letters = DecodeTrimmed(text);
    if (letters.empty()) return {};

    std::vector<std::u32string> words = {letters.substr(0, 1)};   // even if this is a separator, as in "_id"
    char32_t previous = letters[0];
    bool isAfterSeparator = false;
    bool doCapitalsStartWords = false;
    for (std::size_t i = 1; i < letters.size(); ++i) {
        const char32_t letter = letters[i];
        if (IsSeparator(letter)) {
            isAfterSeparator = true;
            continue;
        }
        if (IsUpper(letter) && !IsUpper(previous) && !IsDigit(previous)) doCapitalsStartWords = true;
        const bool isCapitalOfWord = IsUpper(letter) && doCapitalsStartWords;
        const bool isNewWord = isAfterSeparator || isCapitalOfWord || IsDigit(letter) != IsDigit(previous);
        if (isNewWord) words.emplace_back();
        words.back() += letter;
        previous = letter;
        isAfterSeparator = false;
    }
    return words;
}

void Capitalize(std::u32string& word) {
    if (!word.empty()) word[0] = u_toupper(word[0]);
}

// Returns true for names such as "User_Id": the first letter of each word is a capital, and no other letter is.
bool AreWordsCapitalized(const std::u32string& letters) {
    for (std::size_t i = 0; i < letters.size(); ++i) {
        const bool isFirstOfWord = i == 0 || letters[i - 1] == '_';
        if (letters[i] != '_' && IsUpper(letters[i]) != isFirstOfWord) return false;
    }
    return true;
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
    if (newCase == LowerCamelCase && !name.empty()) name[0] = u_tolower(name[0]);   // "UserId" becomes "userId"
    return Encode(name);
}

// Finds out how a name is written: "userId" is in LowerCamelCase, and "USER_ID" is in UpperSnakeCase. Returns an empty optional if
// the name fits several cases, such as "user", or none, such as "user 1".
std::optional<StringCase> FindStringCase(std::string_view text) {
    const std::u32string letters = Decode(text);
    bool hasUpper = false, hasLower = false, hasUnderscore = false;
    for (char32_t letter : letters) {
        if (IsUpper(letter)) {
            hasUpper = true;
        } else if (u_islower(letter)) {
            hasLower = true;
        } else if (letter == '_') {
            hasUnderscore = true;
        } else {
            return std::nullopt;
        }
    }
    if (!hasUnderscore) {
        if (!hasUpper || !hasLower) return std::nullopt;
        return IsUpper(letters[0]) ? StringCase::UpperCamelCase : StringCase::LowerCamelCase;
    }
    if (!hasUpper && !hasLower) return std::nullopt;
    if (!hasUpper) return StringCase::LowerSnakeCase;
    if (!hasLower) return StringCase::UpperSnakeCase;
    return AreWordsCapitalized(letters) ? std::optional(StringCase::CamelSnakeCase) : std::nullopt;
}

}  // namespace Vantor::CommonSdk
