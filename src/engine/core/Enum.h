#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace Engine {

// The values of an enumeration and their names. The names come from the compiler, so the enumeration needs no extra
// declaration. Only values from -8 to 255, powers of two and powers of ten are found. If a name ends with an
// underscore, because it would be a C++ keyword otherwise, the underscore is removed.
//
// If a value has several names, only the first one is found. Declare the others in a function beside the enumeration:
//     friend std::map<std::string_view, Color> GetAliases(Color) { return {{"Crimson", Color::Red}}; }
template <class E>
const std::map<E, std::string_view>& GetEnumNames();

template <class E>
std::string ToName(E value);   // the number if the value has no name
template <class E>
std::optional<E> FromName(std::string_view text);

// Accepts a name or a number. Capitals in the name may be written as lower-case letters.
template <class E>
std::optional<E> FindEnumValue(std::string_view text);

// --- Implementation

// The names of an enumeration by their values, for functions that aren't templates. If a value has several names, the
// first one is its main name, and the others are aliases.
using EnumNames = std::multimap<std::int64_t, std::string_view>;

template <class E>
const EnumNames& GetPlainEnumNames();

std::string ToName(std::int64_t value, const EnumNames& names);
std::optional<std::int64_t> FromName(std::string_view text, const EnumNames& names);
std::optional<std::int64_t> FindEnumValue(std::string_view text, const EnumNames& names);
EnumNames ReadEnumNames(std::string_view list, std::int64_t (*toHeldValue)(std::int64_t value));

template <class E>
std::optional<E> ToEnum(std::optional<std::int64_t> value) {
    return value ? std::optional(static_cast<E>(*value)) : std::nullopt;
}

template <class E>
std::string ToName(E value) {
    return ToName(static_cast<std::int64_t>(value), GetPlainEnumNames<E>());
}
template <class E>
std::optional<E> FromName(std::string_view text) {
    return ToEnum<E>(FromName(text, GetPlainEnumNames<E>()));
}
template <class E>
std::optional<E> FindEnumValue(std::string_view text) {
    return ToEnum<E>(FindEnumValue(text, GetPlainEnumNames<E>()));
}

// The values whose names are looked up: -8 to 255, powers of two from 256 on, and powers of ten from 1000 on.
constexpr auto enumValues = [] {
    std::array<std::int32_t, 264 + 23 + 7> values{};   // the number of values in each group
    std::size_t count = 0;
    for (std::int32_t value = -8; value <= 255; ++value) values[count++] = value;
    for (int bit = 8; bit <= 30; ++bit) values[count++] = 1 << bit;
    for (std::int64_t value = 1000; value <= 1'000'000'000; value *= 10) values[count++] = static_cast<std::int32_t>(value);
    return values;
}();

// This function must be consteval. Otherwise, its own name, which contains all values, would make the program much larger.
template <class E, E... values>
consteval std::string_view ListEnumValues() {
    return __PRETTY_FUNCTION__;   // "… values = <Color::Red, Color::Blue, (Color)2>]"
}

template <class E, std::size_t... I>
consteval std::string_view ListEnumValues(std::index_sequence<I...>) {
    return ListEnumValues<E, static_cast<E>(enumValues[I])...>();
}

// Returns the names of an enumeration's values, by their numbers. Finds them when it is called for the first time.
template <class E>
const EnumNames& GetPlainEnumNames() {
    static const EnumNames names = [] {
        // The compiler writes this text, for example "… values = <Color::Red, Color::Blue, (Color)2>]". It has the values for about
        // 300 numbers, because this code can't know which numbers the enumeration uses.
        const std::string_view list = ListEnumValues<E>(std::make_index_sequence<enumValues.size()>());
        // Some of these numbers are too large for a small enumeration. For example, one with 8 bits turns 256 into 0.
        const auto toHeldValue = [](std::int64_t number) { return static_cast<std::int64_t>(static_cast<E>(number)); };
        EnumNames found = ReadEnumNames(list, toHeldValue);
        if constexpr (requires { GetAliases(E()); }) {   // some values have several names, which a multimap can store
            for (auto& [alias, value] : GetAliases(E())) found.emplace(static_cast<std::int64_t>(value), alias);
        }
        return found;
    }();
    return names;
}

// Returns the same names as GetPlainEnumNames(), but by values of the enumeration instead of numbers. Leaves out aliases.
template <class E>
const std::map<E, std::string_view>& GetEnumNames() {
    static const auto names = [] {
        std::map<E, std::string_view> typed;
        for (auto& [value, name] : GetPlainEnumNames<E>()) typed.emplace(static_cast<E>(value), name);
        return typed;
    }();
    return names;
}

}  // namespace Engine
