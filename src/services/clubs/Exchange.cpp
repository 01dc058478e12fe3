#include "services/clubs/Exchange.h"

#include <algorithm>

#include <unicode/translit.h>
#include <unicode/uchar.h>

#include "game/device/LocalizationInitializer.h"
#include "services/backend/BackendContent.h"

namespace Services {
namespace {

constexpr std::string_view namePlaceholder = "{who}";

// Returns a converter to lower-case letters without accents.
const icu::Transliterator& GetPlainLetters() {
    static const auto plain = [] {
        UErrorCode error = U_ZERO_ERROR;
        UParseError place;
        return std::unique_ptr<icu::Transliterator>(icu::Transliterator::createFromRules(
            "plain", icu::UnicodeString::fromUTF8("::Lower; ::Latin-ASCII; ё > е;"), UTRANS_FORWARD, place, error));
    }();
    return *plain;
}

// Simplifies a text, so that FindOccasion() can search it: "Olá, tudo bem?" becomes "ola . tudo bem ? ". The result has lower-case
// letters without accents, and spaces around each punctuation mark. Question marks stay, and all other marks become full stops.
std::string ToPlainWords(const std::string& text) {
    icu::UnicodeString letters = icu::UnicodeString::fromUTF8(text), words;
    GetPlainLetters().transliterate(letters);
    // Adds a space after the current word, and then the punctuation mark, if there is one.
    const auto endWord = [&](const char16_t* mark) {
        if (!words.endsWith(u' ')) words += u' ';
        if (*mark) words.append(mark, -1).append(u' ');
    };
    for (int i = 0; i < letters.length(); i = letters.moveIndex32(i, 1)) {
        const UChar32 letter = letters.char32At(i);
        if (u_isalnum(letter)) {
            words += letter;
        } else if (letter != u'\'') {   // "don't" becomes "dont"
            endWord(u_isblank(letter) ? u"" : letter == u'?' || letter == u'？' ? u"?" : u".");
        }
    }
    std::string plain;
    return words.toUTF8String(plain);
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

// Guesses what a player's message is about, so that invented members can answer. Looks for phrases such as " bye", first in the
// player's language, then in English. A space in a phrase is the edge of a word: " bye" isn't found in "goodbye". If no phrase is
// found, the message is a remark.
Occasion FindOccasion(const std::string& message) {
    const std::string words = ToPlainWords("." + message + ".");   // the phrase "passed." is also found at the end of "I passed"
    const auto hasOneOf = [&](const std::vector<std::string>& phrases) {
        return std::ranges::any_of(phrases,
                                   [&](const std::string& phrase) { return words.find(ToPlainWords(phrase)) != words.npos; });
    };
    // A sign can need a second phrase (`with`), and some phrases rule it out (`unless`).
    const auto fits = [&](const Sign& sign) {
        return hasOneOf(sign.words) && (sign.with.empty() || hasOneOf(sign.with)) && !hasOneOf(sign.unless);
    };
    const auto& signs = BackendContent::Get().signs;
    for (const std::string& language : {Corvex::LocalizationInitializer::GetCurrentLanguage(), std::string("English")}) {
        const auto signsOfLanguage = signs.find(language);
        if (signsOfLanguage == signs.end()) continue;
        const auto sign = std::ranges::find_if(signsOfLanguage->second, fits);
        if (sign != signsOfLanguage->second.end()) return sign->occasion;
    }
    return Occasion::remark;
}

}  // namespace Services
