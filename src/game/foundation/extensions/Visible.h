#pragma once

#include <string_view>

#include <unicode/uchar.h>
#include <unicode/unistr.h>

namespace Corvex::Extension {

// Returns false if the text consists of whitespace and other invisible characters.
inline bool IsVisible(std::string_view text) {
    constexpr UChar32 brailleWithoutDots = 0x2800;
    const auto letters = icu::UnicodeString::fromUTF8(icu::StringPiece(text.data(), static_cast<int>(text.size())));
    for (int i = 0; i < letters.length(); i = letters.moveIndex32(i, 1)) {
        const UChar32 letter = letters.char32At(i);
        const bool hasShape = !u_isUWhiteSpace(letter) && !u_iscntrl(letter) && letter != brailleWithoutDots &&
                              !u_hasBinaryProperty(letter, UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
        if (hasShape) return true;
    }
    return false;
}

}  // namespace Corvex::Extension
