#pragma once

#include "engine/core/JsonType.h"

namespace Engine {

// Reads records, lists, maps, optionals, pointers, texts, numbers and enumerations.
//
// What a record's JSON lacks keeps the value that it has; null resets it, and members that no field bears are passed
// over. Numbers may stand in quotes, and durations are numbers of their unit. An enumeration is read from its number or
// its name, also in lower case; what names no value reads as the one called unknown, or as 0, or as none where it is
// optional. It is written as a number, or by name if there is a function beside it: void IsWrittenByName(Color);
//
// What doesn't fit is refused, with all that came along. In records that other players fill it costs only its field, which then
// reads as null, or its place in a list, if there is a function beside them: void IsFilledByOthers(const Profile&);
template <class T>
void ReadJson(const Json& json, T& value) {
    GetJsonType<T>().Read(json, &value);
}

template <class T>
T FromJson(const Json& json) {
    T value{};
    ReadJson(json, value);
    return value;
}

// Without defaults, a record leaves out what holds 0, false or nothing, unless a new record holds something there.
template <class T>
Json ToJson(const T& value, JsonFields fields = JsonFields::All) {
    return GetJsonType<T>().Write(&value, fields);
}

}  // namespace Engine
