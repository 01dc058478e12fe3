#include "engine/core/Strings.h"

#include <algorithm>
#include <ranges>

#include <unicode/uchar.h>
#include <unicode/utf8.h>

namespace Engine {

// Removes blanks and line breaks at both ends of a text.
std::string_view Trim(std::string_view text) {
    const char* const bytes = text.data();
    int begin = 0, end = static_cast<int>(text.size());
    UChar32 letter = 0;
    while (begin < end) {
        int letterEnd = begin;
        U8_NEXT(bytes, letterEnd, end, letter);   // reads the first letter, and moves `letterEnd` behind it
        if (!u_isUWhiteSpace(letter)) break;
        begin = letterEnd;
    }
    while (begin < end) {
        int letterBegin = end;
        U8_PREV(bytes, begin, letterBegin, letter);   // reads the last letter, and moves `letterBegin` to its first byte
        if (!u_isUWhiteSpace(letter)) break;
        end = letterBegin;
    }
    return text.substr(begin, end - begin);
}

std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (const auto part : std::views::split(text, separator)) parts.push_back(Trim({part.begin(), part.end()}));
    return parts;
}

// Only changes the letters from A to Z.
std::string ToLower(std::string_view text) {
    std::string lower(text);
    std::ranges::transform(lower, lower.begin(),
                           [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c; });
    return lower;
}

}  // namespace Engine
