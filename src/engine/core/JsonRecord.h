#pragma once

#include "engine/core/JsonType.h"

namespace Engine {

// Reads JSON into a record, list, map, optional, pointer, text, number or enumeration.
//
// If a member is missing in the JSON, the field keeps its value. Null resets the field. Unknown members are ignored.
// Numbers may be quoted. A duration is a number in the unit of its type.
//
// Enumerations are read from a number or a name, and the name may be in lower case. Unknown names result in the value
// called "unknown" if there is one, or else in 0. An optional enumeration becomes null instead. Enumerations are
// written as numbers, or as names if there is a function beside the enumeration: void MarkWrittenByName(Color);
//
// Throws a JsonError if a value has the wrong type. Data from other players must not cause errors, so declare a
// function beside records with such data: void MarkUntrusted(const Profile&); Fields with a wrong type are then
// reset, and list items that aren't objects are skipped.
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

// With JsonFields::WithoutDefaults, fields that are 0, false or empty are omitted. Fields whose default is something
// else are always written.
template <class T>
Json ToJson(const T& value, JsonFields fields = JsonFields::All) {
    return GetJsonType<T>().Write(&value, fields);
}

}  // namespace Engine
