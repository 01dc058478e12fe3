#pragma once

#include <string>
#include <string_view>

namespace Corvex::Extension {

enum class Lines { One, Several };

// What somebody else has written, as far as a screen has room for it: no more UTF-16 units than that, and one line unless it is a
// message. It holds no marks that would turn the sentence around in which it stands, and no letter with more accents than there is
// room for between two lines. Emoji and Persian keep their joiners.
std::string BringToLimits(std::string_view text, int longest, Lines lines = Lines::One);

// The same for a name, which is kept escaped and counts up to its first zero-width space.
std::string BringNameToLimits(const std::string& escaped, int longest);

// As many letters as have room. What a reader takes for one, as a family of three, stays whole.
std::string CutLetters(const std::string& text, int longest);

// The type of such a text in a record. It is brought to its limits once, when it arrives; who somebody is, his id tells.
template <int longest, Lines lines = Lines::One>
class OthersText : public std::string {
public:
    OthersText() = default;
    OthersText(const char* text) : std::string(BringToLimits(text, longest, lines)) {}
    OthersText(const std::string& text) : std::string(BringToLimits(text, longest, lines)) {}
};

class OthersName : public std::string {
public:
    static constexpr int longest = 40;

    OthersName() = default;
    OthersName(const char* escaped) : OthersName(std::string(escaped)) {}
    OthersName(const std::string& escaped) : std::string(BringNameToLimits(escaped, longest)) {}
};

}  // namespace Corvex::Extension
