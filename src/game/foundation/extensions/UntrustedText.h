#pragma once

#include <string>
#include <string_view>

namespace Corvex::Extension {

enum class Lines { One, Several };

// Makes a text that another player wrote safe to display. The result has at most `maxUnits` UTF-16 units, and is a
// single line unless `lines` is Several. Control characters are removed, including those that change the text direction,
// and so are excessive accents. Invisible characters that emoji and Persian words need are kept.
std::string MakeTextSafe(std::string_view text, int maxUnits, Lines lines = Lines::One);

// Like MakeTextSafe(), but for a URL-escaped name. Drops the first zero-width space and everything after it.
std::string MakeNameSafe(const std::string& escaped, int maxUnits);

// Cuts a text to at most `maxUnits` UTF-16 units, without splitting characters such as emoji of a family.
std::string CutLetters(const std::string& text, int maxUnits);

// Use UntrustedText and UntrustedName for texts of other players in received records. They call MakeTextSafe() or MakeNameSafe()
// when the record is read.
//
// Don't use a name to identify a player, because it may have been shortened: use the player's ID.
template <int maxUnits, Lines lines = Lines::One>
class UntrustedText : public std::string {
public:
    UntrustedText() = default;
    UntrustedText(const char* text) : std::string(MakeTextSafe(text, maxUnits, lines)) {}
    UntrustedText(const std::string& text) : std::string(MakeTextSafe(text, maxUnits, lines)) {}
};

class UntrustedName : public std::string {
public:
    static constexpr int maxUnits = 40;

    UntrustedName() = default;
    UntrustedName(const char* escaped) : UntrustedName(std::string(escaped)) {}
    UntrustedName(const std::string& escaped) : std::string(MakeNameSafe(escaped, maxUnits)) {}
};

}  // namespace Corvex::Extension
