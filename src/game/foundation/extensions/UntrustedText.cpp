#include "game/foundation/extensions/UntrustedText.h"

#include <unicode/brkiter.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>
#include <unicode/utf8.h>

#include "engine/core/Encoding.h"

namespace Corvex::Extension {
namespace {

constexpr int maxLineBreaks = 12;

// Joiners are invisible characters that connect their neighbors, for example in family emoji, the flag of Wales and Persian words.
bool IsJoiner(UChar32 letter) {
    return letter == 0x200C || letter == 0x200D || (letter >= 0xE0020 && letter <= 0xE007F);
}

bool IsAccent(UChar32 letter) {
    const auto kind = u_charType(letter);
    return kind == U_NON_SPACING_MARK || kind == U_ENCLOSING_MARK;
}

// Returns how many accents of this kind a letter may have. Some scripts need three. If accents are stacked above or
// below the letter, there is only room for two.
int GetMaxAccents(UChar32 accent) { return u_getCombiningClass(accent) >= 200 ? 2 : 3; }

// Shortens a text to `maxUnits` UTF-16 units. Doesn't split characters that consist of several code points, as many emoji do.
void Cut(icu::UnicodeString& text, int maxUnits) {
    if (text.length() <= maxUnits) return;
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<icu::BreakIterator> letters(icu::BreakIterator::createCharacterInstance(icu::Locale::getRoot(), error));
    if (U_SUCCESS(error)) letters->setText(text);
    text.truncate(U_SUCCESS(error) ? letters->preceding(maxUnits + 1) : maxUnits);
}

}  // namespace

// Makes a text that another player has written safe to show. Removes what could disturb the screen, such as invisible control
// characters, too many line breaks, and letters with piles of accents. The result has at most `maxUnits` UTF-16 units.
std::string MakeTextSafe(std::string_view text, int maxUnits, Lines lines) {
    icu::UnicodeString kept;
    int accents = 0, lineBreaks = 0;
    const auto size = static_cast<std::int32_t>(text.size());
    // Only ends when the text is longer than allowed. So Cut() sees whether an emoji goes on after the last allowed unit.
    for (std::int32_t position = 0; position < size && kept.length() <= maxUnits;) {
        UChar32 letter = 0;
        U8_NEXT(text.data(), position, size, letter);
        if (letter < 0) continue;   // invalid UTF-8

        const bool isAllowedBreak = letter == '\n' && lines == Lines::Several && lineBreaks < maxLineBreaks;
        if (isAllowedBreak) {
            ++lineBreaks;
        } else if (u_isUWhiteSpace(letter)) {   // tabs, unusual spaces, and all other line breaks
            letter = ' ';
            const bool isSuperfluous = kept.isEmpty() || kept.endsWith(' ');
            if (lines == Lines::One && isSuperfluous) continue;
        } else if (u_iscntrl(letter) && !IsJoiner(letter)) {   // joiners are invisible, but emoji and some languages need them
            continue;
        }

        // Counts the accents in a row. Joiners are invisible, so accents before and after them still pile up on the same letter.
        if (!IsJoiner(letter)) accents = IsAccent(letter) ? accents + 1 : 0;
        const bool hasTooManyAccents = accents > GetMaxAccents(letter);
        if (!hasTooManyAccents) kept += letter;   // otherwise, only leaves out this accent
    }
    Cut(kept, maxUnits);
    if (lines == Lines::One) kept.trim();
    std::string result;
    return kept.toUTF8String(result);
}

// Shortens a text to `maxUnits` UTF-16 units, without splitting characters such as emoji of a family.
std::string CutLetters(const std::string& text, int maxUnits) {
    auto kept = icu::UnicodeString::fromUTF8(text);
    Cut(kept, maxUnits);
    std::string result;
    return kept.toUTF8String(result);
}

// Makes the name of another player safe to show. Names are saved with the escapes of URLs, and so is the result.
std::string MakeNameSafe(const std::string& escaped, int maxUnits) {
    const std::string name = Engine::UnescapeUrl(escaped);
    const std::string safeName = MakeTextSafe(name.substr(0, name.find("\u200B")), maxUnits);
    return safeName == name ? escaped : Engine::EscapeUrl(safeName);
}

}  // namespace Corvex::Extension
