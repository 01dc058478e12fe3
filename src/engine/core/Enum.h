#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace Engine {

// The values of an enumeration and their names, as the code writes them: the compiler tells. Values from -8 to 255,
// single bits and powers of ten are found. An underscore that only keeps a name apart from a keyword is no part of it.
// Of several names for one value only the first is found. The others are told by a function beside the enumeration:
//     friend std::map<std::string_view, Color> GetAliases(Color) { return {{"Crimson", Color::Red}}; }
template <class E>
const std::map<E, std::string_view>& GetEnumNames();

template <class E>
std::string ToName(E value);   // the number of a value without a name
template <class E>
std::optional<E> FromName(std::string_view text);

// The value whose name, name in lower case or number the text is.
template <class E>
std::optional<E> FindEnumValue(std::string_view text);

// ---

// The same for enumerations of all types. The first name of a value is its own, others are aliases.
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

// In this order, which ReadEnumNames knows too: -8 to 255, bits from 256 on, powers of ten from 1000 on.
constexpr int smallestEnumValue = -8;
constexpr int smallEnumValues = 264;
constexpr int enumBits = 23;
constexpr std::int32_t enumPowers[] = {1000, 10000, 100000, 1000000, 10000000, 100000000, 1000000000};

// Never called in the program, where its name would take more room than all that it does.
template <class E, E... values>
consteval std::string_view ListEnumValues() {
    return __PRETTY_FUNCTION__;   // "… values = <Color::Red, Color::Blue, (Color)2>]"
}

template <class E, int... I, int... Bit, std::size_t... Power>
consteval std::string_view ListEnumValues(std::integer_sequence<int, I...>, std::integer_sequence<int, Bit...>,
                                          std::index_sequence<Power...>) {
    return ListEnumValues<E, static_cast<E>(I + smallestEnumValue)..., static_cast<E>(256u << Bit)...,
                          static_cast<E>(enumPowers[Power])...>();
}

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
