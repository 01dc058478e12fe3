#pragma once

#include <charconv>
#include <optional>
#include <string_view>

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

}  // namespace Corvex
