#pragma once

#include <algorithm>
#include <charconv>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/core/Strings.h"

namespace Corvex {

// What a tester typed. None: it is no number, or one that is too large.
template <class T>
std::optional<T> ReadNumber(std::string_view typed) {
    typed = Engine::Trim(typed);
    T value{};
    const auto [end, error] = std::from_chars(typed.data(), typed.data() + typed.size(), value);
    if (error != std::errc() || end != typed.data() + typed.size()) return {};
    return value;
}

// "1, 2 x": what stands between commas and blanks.
inline std::vector<std::string_view> SplitTyped(std::string_view typed) {
    constexpr std::string_view separators = ", \t";
    std::vector<std::string_view> pieces;
    for (auto from = typed.find_first_not_of(separators); from != typed.npos; from = typed.find_first_not_of(separators, from)) {
        const auto to = std::min(typed.find_first_of(separators, from), typed.size());
        pieces.push_back(typed.substr(from, to - from));
        from = to;
    }
    return pieces;
}

}  // namespace Corvex
