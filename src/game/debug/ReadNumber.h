#pragma once

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/core/Strings.h"

namespace Corvex {

// Reads a number that a tester has typed. Returns an empty result if the text isn't a number, or if the number is too large
// for T.
template <class T>
std::optional<T> ReadNumber(std::string_view text) {
    constexpr bool canHaveDecimals = std::is_floating_point_v<T>;
    std::string typed(Engine::Trim(text));
    if (canHaveDecimals) std::ranges::replace(typed, ',', '.');   // in many languages, people write "2,5" instead of "2.5"
    T value{};
    const char* const typedEnd = typed.data() + typed.size();
    const auto [numberEnd, error] = std::from_chars(typed.data(), typedEnd, value);
    const bool isNumber = error == std::errc() && numberEnd == typedEnd;   // "5 levels" only begins with a number
    if (!isNumber) return {};
    if constexpr (canHaveDecimals) {
        if (!std::isfinite(value)) return {};   // from_chars() also accepts "nan" and "inf"
    }
    return value;
}

// Reads an amount of goods, purchases or days. Larger numbers are refused, because they could overflow in the game's
// calculations.
inline std::optional<int> ReadAmount(std::string_view typed) {
    constexpr int maxAmount = 1'000'000;
    const auto amount = ReadNumber<int>(typed);
    return amount && std::abs(static_cast<long>(*amount)) <= maxAmount ? amount : std::nullopt;
}

// Splits a text at commas and blanks.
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
