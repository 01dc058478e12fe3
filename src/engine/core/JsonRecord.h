#pragma once

#include <concepts>
#include <cstdint>
#include <limits>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

#include <nlohmann/json.hpp>

#include "engine/core/Enum.h"
#include "engine/core/Json.h"
#include "engine/core/Record.h"

namespace Engine {

// Reads records, lists, maps, optionals, pointers, texts, numbers and enumerations.
//
// What a record's JSON lacks keeps the value that it has; null resets it, and members that no field bears are passed
// over. Numbers may stand in quotes. An enumeration is read from its number or its name, also in lower case; what names
// no value reads as 0, or as none where it is optional.
template <class T>
void ReadJson(const Json& json, T& value);

template <class T>
T FromJson(const Json& json) {
    T value{};
    ReadJson(json, value);
    return value;
}

// Without defaults, a record leaves out what holds 0, false or nothing, unless a new record holds something there.
enum class JsonFields { All, WithoutDefaults };

template <class T>
Json ToJson(const T& value, JsonFields fields = JsonFields::All);

// ---

template <class T>
constexpr bool isText = std::convertible_to<const T&, std::string_view>;
template <class T>
constexpr bool isMap = requires { typename T::mapped_type; };
template <class T>
constexpr bool isList = !isText<T> && !isMap<T> && requires(T& list) { list.insert(list.end(), *list.begin()); };
template <class T>
constexpr bool isOptional = requires(T& optional) { optional.reset(), *optional; };   // a pointer too

std::int64_t ReadWhole(const Json& json, std::int64_t lowest, std::int64_t highest);
double ReadNumber(const Json& json);
bool ReadBool(const Json& json);
std::string ReadText(const Json& json);
const Json& CheckType(const Json& json, Json::value_t type);
Json WriteFloat(float value);   // 0.1f as 0.1

// Reads a member into a field if there is one. An error says where in the document it happened.
void ReadMember(const Json& object, std::string_view name, void* field, void (*read)(const Json& json, void* field));

template <class Key>
Key ReadKey(const std::string& text) {
    if constexpr (std::is_enum_v<Key>) {
        const auto key = FindEnumValue<Key>(text);
        if (!key) throw JsonError("unknown key " + text);
        return *key;
    } else {
        return FromJson<Key>(text);
    }
}

template <class Key>
std::string WriteKey(const Key& key) {
    if constexpr (std::is_enum_v<Key>) {
        return ToName(key);
    } else {
        return fmt::format("{}", key);
    }
}

template <class T>
void ReadJson(const Json& json, T& value) {
    using Json::value_t::array, Json::value_t::object;
    if constexpr (std::same_as<T, Json>) {
        value = json;
    } else if (json.is_null()) {
        value = T();
    } else if constexpr (std::is_enum_v<T>) {
        value = FindEnumValue<T>(ReadText(json)).value_or(T());
    } else if constexpr (std::same_as<T, bool>) {
        value = ReadBool(json);
    } else if constexpr (std::integral<T>) {
        constexpr std::uint64_t highest = std::numeric_limits<T>::max();
        constexpr std::uint64_t highestRead = std::numeric_limits<std::int64_t>::max();
        value = static_cast<T>(ReadWhole(json, std::numeric_limits<T>::min(), std::min(highest, highestRead)));
    } else if constexpr (std::floating_point<T>) {
        value = static_cast<T>(ReadNumber(json));
    } else if constexpr (isText<T>) {
        value = ReadText(json);
    } else if constexpr (isMap<T>) {
        value.clear();
        for (auto& [key, item] : CheckType(json, object).items()) {
            value.insert_or_assign(ReadKey<typename T::key_type>(key), FromJson<typename T::mapped_type>(item));
        }
    } else if constexpr (isList<T>) {
        value.clear();
        using Item = typename T::value_type;
        for (const Json& item : CheckType(json, array)) value.insert(value.end(), FromJson<Item>(item));
    } else if constexpr (isOptional<T>) {
        using Held = std::remove_cvref_t<decltype(*value)>;
        if constexpr (std::is_enum_v<Held>) {
            value = FindEnumValue<Held>(ReadText(json));
        } else if constexpr (requires { value.emplace(); }) {
            value = FromJson<Held>(json);
        } else {
            value = T(new Held(FromJson<Held>(json)));
        }
    } else {
        CheckType(json, object);
        ForEachField(value, [&]<class Field>(std::string_view name, Field& field) {
            ReadMember(json, name, &field,
                       [](const Json& member, void* into) { ReadJson(member, *static_cast<Field*>(into)); });
        });
    }
}

template <class T>
bool IsDefault(const T& value) {
    if constexpr (std::same_as<T, Json>) {
        return value.is_null();
    } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
        return value == T();
    } else if constexpr (isText<T> || isMap<T> || isList<T>) {
        return std::empty(value);
    } else if constexpr (isOptional<T>) {
        return !value;
    } else {
        bool isDefault = true;
        ForEachField(value, [&](std::string_view, const auto& field) { isDefault &= IsDefault(field); });
        return isDefault;
    }
}

// Left out when empty, these would be read back with what a new record holds.
template <class T>
const std::set<std::string_view>& GetPresetFields() {
    static const auto fields = [] {
        std::set<std::string_view> preset;
        ForEachField(static_cast<const T&>(T()), [&](std::string_view name, const auto& field) {
            if (!IsDefault(field)) preset.insert(name);
        });
        return preset;
    }();
    return fields;
}

template <class T>
Json ToJson(const T& value, JsonFields fields) {
    if constexpr (std::same_as<T, float>) {
        return WriteFloat(value);
    } else if constexpr (std::same_as<T, Json> || std::is_arithmetic_v<T>) {
        return value;
    } else if constexpr (std::is_enum_v<T>) {
        return static_cast<std::underlying_type_t<T>>(value);
    } else if constexpr (isText<T>) {
        return std::string(std::string_view(value));
    } else if constexpr (isMap<T>) {
        Json object = Json::object();
        for (auto& [key, item] : value) object[WriteKey(key)] = ToJson(item, fields);
        return object;
    } else if constexpr (isList<T>) {
        Json array = Json::array();
        for (const auto& item : value) array.push_back(ToJson(item, fields));
        return array;
    } else if constexpr (isOptional<T>) {
        return value ? ToJson(*value, fields) : Json();
    } else {
        Json object = Json::object();
        ForEachField(value, [&](std::string_view name, const auto& field) {
            const bool isWanted =
                fields == JsonFields::All || !IsDefault(field) || GetPresetFields<T>().contains(name);
            if (isWanted) object[std::string(name)] = ToJson(field, fields);
        });
        return object;
    }
}

}  // namespace Engine
