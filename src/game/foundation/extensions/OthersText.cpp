#include "game/foundation/extensions/OthersText.h"

#include <unicode/brkiter.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>
#include <unicode/utf8.h>

#include "engine/core/Encoding.h"

namespace Corvex::Extension {
namespace {

constexpr int mostLineBreaks = 12;

// Between letters that only belong together with it: a family, the flag of Wales, Persian words.
bool IsJoiner(UChar32 letter) {
    return letter == 0x200C || letter == 0x200D || (letter >= 0xE0020 && letter <= 0xE007F);
}

bool IsAccent(UChar32 letter) {
    const auto kind = u_charType(letter);
    return kind == U_NON_SPACING_MARK || kind == U_ENCLOSING_MARK;
}

// On one letter. Some scripts write it with three; those that pile up above or below it have room for two.
int GetMostAccents(UChar32 accent) { return u_getCombiningClass(accent) >= 200 ? 2 : 3; }

// Not through a letter that is made of several, as many emoji are.
void Cut(icu::UnicodeString& text, int longest) {
    if (text.length() <= longest) return;
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<icu::BreakIterator> letters(icu::BreakIterator::createCharacterInstance(icu::Locale::getRoot(), error));
    if (U_SUCCESS(error)) letters->setText(text);
    text.truncate(U_SUCCESS(error) ? letters->preceding(longest + 1) : longest);
}

}  // namespace

std::string BringToLimits(std::string_view text, int longest, Lines lines) {
    icu::UnicodeString kept;
    int accents = 0, lineBreaks = 0;
    const auto size = static_cast<std::int32_t>(text.size());
    for (std::int32_t at = 0; at < size && kept.length() <= longest;) {
        UChar32 letter = 0;
        U8_NEXT(text.data(), at, size, letter);
        if (letter < 0) continue;   // no UTF-8
        const bool isBreak = letter == '\n' && lines == Lines::Several && lineBreaks < mostLineBreaks;
        if (isBreak) {
            ++lineBreaks;
        } else if (u_isUWhiteSpace(letter)) {
            letter = ' ';
            if (lines == Lines::One && (kept.isEmpty() || kept.endsWith(' '))) continue;
        } else if (u_iscntrl(letter) && !IsJoiner(letter)) {
            continue;
        }
        if (!IsJoiner(letter)) accents = IsAccent(letter) ? accents + 1 : 0;
        if (accents == 0 || accents <= GetMostAccents(letter)) kept += letter;
    }
    Cut(kept, longest);
    if (lines == Lines::One) kept.trim();
    std::string result;
    return kept.toUTF8String(result);
}

std::string CutLetters(const std::string& text, int longest) {
    auto kept = icu::UnicodeString::fromUTF8(text);
    Cut(kept, longest);
    std::string result;
    return kept.toUTF8String(result);
}

std::string BringNameToLimits(const std::string& escaped, int longest) {
    const std::string name = Engine::UnescapeUrl(escaped), shown = BringToLimits(name.substr(0, name.find("\u200B")), longest);
    return shown == name ? escaped : Engine::EscapeUrl(shown);
}

}  // namespace Corvex::Extension
