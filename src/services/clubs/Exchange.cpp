#include "services/clubs/Exchange.h"

#include <algorithm>

#include <unicode/translit.h>
#include <unicode/uchar.h>

#include "game/device/LocalizationInitializer.h"
#include "services/backend/BackendContent.h"

namespace Services {
namespace {

constexpr std::string_view namePlaceholder = "{who}";

// Returns a converter to lower-case letters without accents. "Latin-ASCII" only changes Latin letters. The last rule is for Russian
// players, many of whom write "е" instead of "ё".
const icu::Transliterator& GetPlainLetters() {
    static const auto plain = [] {
        UErrorCode error = U_ZERO_ERROR;
        UParseError place;
        return std::unique_ptr<icu::Transliterator>(icu::Transliterator::createFromRules(
            "plain", icu::UnicodeString::fromUTF8("::Lower; ::Latin-ASCII; ё > е;"), UTRANS_FORWARD, place, error));
    }();
    return *plain;
}

// Simplifies a text, so that a phrase can be found in it however the player writes it: "Olá, tudo bem?" becomes
// "ola . tudo bem ? ". Letters become small and lose their accents. All punctuation marks except question marks become full stops.
std::string ToPlainWords(const std::string& text) {
    icu::UnicodeString letters = icu::UnicodeString::fromUTF8(text), plain;
    GetPlainLetters().transliterate(letters);
    for (int i = 0; i < letters.length(); i = letters.moveIndex32(i, 1)) {
        const UChar32 letter = letters.char32At(i);
        if (u_isalnum(letter)) {
            plain += letter;
            continue;
        }
        if (letter == u'\'') continue;   // "don't" becomes "dont"
        if (!plain.endsWith(u' ')) plain += u' ';   // ends the word
        if (u_isblank(letter)) continue;
        const bool isQuestionMark = letter == u'?' || letter == u'？';   // the second one is Chinese and Japanese
        plain += isQuestionMark ? u'?' : u'.';
        plain += u' ';
    }
    std::string result;
    return plain.toUTF8String(result);
}

// `plainMessage` is a result of ToPlainWords(). A space in a phrase is the edge of a word: " bye" isn't found in "goodbye".
bool ContainsOneOf(const std::string& plainMessage, const std::vector<std::string>& phrases) {
    return std::ranges::any_of(phrases, [&](const std::string& phrase) {
        return plainMessage.find(ToPlainWords(phrase)) != plainMessage.npos;
    });
}

// Returns true if a message is about the rule's occasion. The message must contain one of the phrases in `words`. Some rules also
// need a second phrase (`with`), or exclude messages with certain phrases (`unless`).
bool Matches(const std::string& plainMessage, const Sign& rule) {
    if (!ContainsOneOf(plainMessage, rule.words)) return false;
    const bool needsSecondPhrase = !rule.with.empty();
    if (needsSecondPhrase && !ContainsOneOf(plainMessage, rule.with)) return false;
    return !ContainsOneOf(plainMessage, rule.unless);
}

}  // namespace

void Replace(std::string& text, std::string_view placeholder, const std::string& content) {
    for (std::size_t at = 0; (at = text.find(placeholder, at)) != text.npos; at += content.size())
        text.replace(at, placeholder.size(), content);
}

// Removes {who} from a text, and what belongs to it: "Hello, {who}!" becomes "Hello!". If {who} is in square brackets, removes
// everything between them.
void RemoveNamePlaceholders(std::string& text) {
    for (std::size_t begin = text.find(namePlaceholder); begin != text.npos; begin = text.find(namePlaceholder)) {
        std::size_t end = begin + namePlaceholder.size();
        const std::size_t previousBracket = text.find_last_of("[]", begin), closingBracket = text.find(']', end);
        const bool isInBrackets =
            previousBracket != text.npos && text[previousBracket] == '[' && closingBracket != text.npos;
        if (isInBrackets) {
            begin = previousBracket;
            end = closingBracket + 1;
        } else {
            while (begin > 0 && (text[begin - 1] == ' ' || text[begin - 1] == ',')) --begin;
        }
        text.erase(begin, end - begin);
    }
}

// Replaces {who} by the name of the member to whom somebody is talking. The name is empty if it is unknown.
void InsertName(std::string& text, const std::string& name) {
    if (name.empty()) RemoveNamePlaceholders(text);
    std::erase_if(text, [](char letter) { return letter == '[' || letter == ']'; });   // only RemoveNamePlaceholders() needs them
    Replace(text, namePlaceholder, name);
}

// A player has written a message in the chat of their club. Guesses what it is about, for example a farewell, so that the club's
// invented members can answer. Looks for typical phrases, first in the player's language, and then in English.
Occasion FindOccasion(const std::string& message) {
    // Some phrases only count at the beginning or end of a sentence, and have a full stop there, such as "passed.". The added full
    // stops let them also match at the beginning or end of the message.
    const std::string plainMessage = ToPlainWords("." + message + ".");
    const auto& rulesByLanguage = BackendContent::Get().signs;
    for (const std::string& language : {Corvex::LocalizationInitializer::GetCurrentLanguage(), std::string("English")}) {
        const auto rules = rulesByLanguage.find(language);
        if (rules == rulesByLanguage.end()) continue;
        for (const Sign& rule : rules->second) {
            if (Matches(plainMessage, rule)) return rule.occasion;
        }
    }
    return Occasion::remark;   // the message can be about anything
}

}  // namespace Services
