#pragma once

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
EnumNames ReadEnumNames(std::string_view list, std::int64_t (*narrow)(std::int64_t value));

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
// ReadEnumNames() depends on this order.
constexpr int smallestEnumValue = -8;
constexpr int smallEnumValues = 264;
constexpr int enumBits = 23;
constexpr std::int32_t enumPowers[] = {1000, 10000, 100000, 1000000, 10000000, 100000000, 1000000000};

// This function must be consteval. Otherwise, its own name, which contains all values, would make the program much larger.
template <class E, E... values>
consteval std::string_view ListEnumValues() {
    return __PRETTY_FUNCTION__;   // "… values = <Color::Red, Color::Blue, (Color)2>]"
}

// Lists the three groups of values that are defined above: small numbers, powers of two, and powers of ten.
template <class E, int... I, int... Bit, std::size_t... Power>
consteval std::string_view ListEnumValues(std::integer_sequence<int, I...>, std::integer_sequence<int, Bit...>,
                                          std::index_sequence<Power...>) {
    return ListEnumValues<E, static_cast<E>(I + smallestEnumValue)..., static_cast<E>(256u << Bit)...,
                          static_cast<E>(enumPowers[Power])...>();
}

// Finds the names once for each enumeration. If its type can't hold a value such as 1000, the value becomes another one, so
// ReadEnumNames() has to convert it in the same way.
template <class E>
const EnumNames& GetPlainEnumNames() {
    static const EnumNames names = [] {
        EnumNames read = ReadEnumNames(
            ListEnumValues<E>(std::make_integer_sequence<int, smallEnumValues>(),
                              std::make_integer_sequence<int, enumBits>(),
                              std::make_index_sequence<std::size(enumPowers)>()),
            [](std::int64_t value) { return static_cast<std::int64_t>(static_cast<E>(value)); });
        if constexpr (requires { GetAliases(E()); }) {
            for (auto& [alias, value] : GetAliases(E())) read.emplace(static_cast<std::int64_t>(value), alias);
        }
        return read;
    }();
    return names;
}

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
