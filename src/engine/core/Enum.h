#pragma once

#include <algorithm>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

#include <fmt/format.h>

namespace Engine {

// The values of an enumeration and their names, as the code writes them: the compiler tells. Values from -8 to 1015 and
// single bits are found. An underscore that only keeps a name apart from a keyword is no part of it.
template <class E>
const std::map<E, std::string_view>& GetEnumNames();

template <class E>
std::string ToName(E value) {   // the number of a value without a name
    const auto& names = GetEnumNames<E>();
    const auto found = names.find(value);
    return found != names.end() ? std::string(found->second)
                                : fmt::to_string(static_cast<std::underlying_type_t<E>>(value));
}

template <class E>
std::optional<E> FromName(std::string_view text) {
    for (auto& [value, name] : GetEnumNames<E>()) {
        if (name == text) return value;
    }
    return {};
}

// The value whose name, name in lower case or number the text is.
template <class E>
std::optional<E> FindEnumValue(std::string_view text) {
    const auto isLowerOf = [](char lower, char c) { return lower == (c >= 'A' && c <= 'Z' ? c + ('a' - 'A') : c); };
    for (auto& [value, name] : GetEnumNames<E>()) {
        if (text == name || std::ranges::equal(text, name, isLowerOf)) return value;
        if (text == fmt::to_string(static_cast<std::underlying_type_t<E>>(value))) return value;
    }
    return {};
}

// ---

template <class E, E... values>
constexpr std::string_view ListEnumValues() {
    return __PRETTY_FUNCTION__;   // "… values = <Color::Red, Color::Blue, (Color)2>]"
}

template <class E, int... I, int... Bit>
std::map<E, std::string_view> FindEnumNames(std::integer_sequence<int, I...>, std::integer_sequence<int, Bit...>) {
    std::string_view list = ListEnumValues<E, static_cast<E>(I - 8)..., static_cast<E>(1024u << Bit)...>();
    list.remove_prefix(list.find("values = ") + 10);
    std::map<E, std::string_view> names;
    for (const E value : {static_cast<E>(I - 8)..., static_cast<E>(1024u << Bit)...}) {
        const auto end = list.find_first_of(",>}");
        std::string_view name = list.substr(0, end);
        name.remove_prefix(name.find_last_of(":)") + 1);
        if (name.ends_with('_')) name.remove_suffix(1);
        if (name[0] > '9') names.emplace(value, name);
        list.remove_prefix(end + 2);
    }
    return names;
}

template <class E>
const std::map<E, std::string_view>& GetEnumNames() {
    static const auto names =
        FindEnumNames<E>(std::make_integer_sequence<int, 1024>(), std::make_integer_sequence<int, 21>());
    return names;
}

}  // namespace Engine
