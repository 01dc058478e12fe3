#include "engine/core/JsonType.h"

#include <charconv>

#include <fmt/format.h>

namespace Engine {
namespace {

// Returns the number or bool in `json`, which may be quoted.
Json GetPlain(const Json& json) {
    // Don't copy or print objects and lists: they may be nested so deeply that the stack overflows.
    if (json.is_structured()) throw JsonError("not a number: " + std::string(json.type_name()));
    if (!json.is_string()) return json;
    const auto& text = json.get_ref<const std::string&>();
    Json plain = Json::parse(text, nullptr, false);
    if (!plain.is_number() && !plain.is_boolean()) throw JsonError("not a number: " + text);
    return plain;
}

}  // namespace

// Reads a value of this type. Null resets it to its default.
void JsonType::Read(const Json& json, void* into) const {
    if (json.is_null()) {
        Reset(into);
    } else {
        ReadNonNull(json, into);
    }
}

// Reports all mistakes in a JSON value, but doesn't store it in an object. `path` consists of all keys that lead to the value.
void JsonType::Check(const Json& json, const std::string& path, const Report& report) const {
    if (json.is_null()) return;   // valid for every type: Read() resets the value
    try {
        CheckNonNull(json, path, report);
    } catch (const JsonError& error) {
        report(path, error.what());
    }
}

// Unknown names result in the value that is called "unknown", or else in 0.
void JsonEnum::ReadNonNull(const Json& json, void* into) const {
    const auto value = json.is_structured() ? std::nullopt : FindEnumValue(ReadText(json), names);
    Set(into, value ? *value : FindEnumValue("unknown", names).value_or(0));
}

// Throws if the enumeration doesn't have this name. Check() then reports the error, which lists all names that exist.
void JsonEnum::CheckNonNull(const Json& json, const std::string&, const Report&) const {
    if (FindEnumValue(ReadText(json), names)) return;
    std::string known;
    for (auto& [value, name] : names) known += fmt::format("{}{}", known.empty() ? "" : ", ", name);
    throw JsonError(fmt::format("'{}' is none of {}", ReadText(json), known));
}

// Replaces the contents of a list with those of a JSON array. Throws if `json` isn't an array, or if an item is invalid.
void JsonList::ReadNonNull(const Json& json, void* into) const {
    Reset(into);
    for (const Json& item : CheckType(json, Json::value_t::array)) {
        // Other players may send invalid data. It must not cause an error, so skip items that aren't objects. If an item is an
        // object with invalid fields, JsonRecord::ReadNonNull() resets these.
        const bool mustSkip = !item.is_object() && GetItemType().IsFromOtherPlayers();
        if (!mustSkip) Add(into, item);
    }
}

// Reports mistakes in all items. In their paths, items are numbered from 0, for example "bundles.2".
void JsonList::CheckNonNull(const Json& json, const std::string& path, const Report& report) const {
    int index = 0;
    for (const Json& item : CheckType(json, Json::value_t::array)) {
        GetItemType().Check(item, fmt::format("{}.{}", path, index++), report);
    }
}

// Converts a list to a JSON array. `fields` tells whether structs in it leave out fields that are 0, false or empty.
Json JsonList::Write(const void* value, JsonFields fields) const {
    Json array = Json::array();
    ForEach(value, [&](const void* item) { array.push_back(GetItemType().Write(item, fields)); });
    return array;
}

void JsonMap::ReadNonNull(const Json& json, void* into) const {
    Reset(into);
    for (auto& [key, item] : CheckType(json, Json::value_t::object).items()) Add(into, key, item);
}

// Reports invalid keys, and mistakes in all items.
void JsonMap::CheckNonNull(const Json& json, const std::string& path, const Report& report) const {
    for (auto& [key, item] : CheckType(json, Json::value_t::object).items()) {
        const std::string itemPath = path + "." + key;
        try {
            CheckKey(key);
        } catch (const JsonError& error) {
            report(itemPath, error.what());
        }
        GetItemType().Check(item, itemPath, report);
    }
}

Json JsonMap::Write(const void* value, JsonFields fields) const {
    Json object = Json::object();
    ForEach(value, [&](const std::string& key, const void* item) { object[key] = GetItemType().Write(item, fields); });
    return object;
}

void JsonOptional::ReadNonNull(const Json& json, void* into) const { GetHeldType().Read(json, Emplace(into)); }

void JsonOptional::CheckNonNull(const Json& json, const std::string& path, const Report& report) const {
    GetHeldType().Check(json, path, report);
}

Json JsonOptional::Write(const void* value, JsonFields fields) const {
    const void* held = Get(value);
    return held ? GetHeldType().Write(held, fields) : Json();
}

// Adds a field of the struct that this type describes. `record` is an example of the struct, which shows where the field is, and
// whether it has an initial value.
void JsonRecord::AddField(std::string_view name, const void* record, const void* field, JsonTypeGetter getType) {
    const auto offset = static_cast<const char*>(field) - static_cast<const char*>(record);
    const bool startsNonEmpty = !getType().IsDefault(field);
    fields.push_back({name, static_cast<std::size_t>(offset), getType, startsNonEmpty});
}

// Reads the fields of a struct. Fields that are missing in the JSON keep their value. Data from other players must not cause
// errors, so fields in it that have the wrong type are reset.
void JsonRecord::ReadNonNull(const Json& json, void* into) const {
    CheckType(json, Json::value_t::object);
    for (const Field& field : fields) {
        const auto member = json.find(field.name);
        if (member == json.end()) continue;
        void* const place = static_cast<char*>(into) + field.offset;
        try {
            field.getType().Read(*member, place);
        } catch (const JsonError& error) {
            if (!IsFromOtherPlayers()) throw JsonError(fmt::format("{}: {}", field.name, error.what()));
            field.getType().Read(Json(), place);   // null resets the field
        }
    }
}

// Reports keys that the struct doesn't have, and mistakes in all fields.
void JsonRecord::CheckNonNull(const Json& json, const std::string& path, const Report& report) const {
    for (auto& [key, member] : CheckType(json, Json::value_t::object).items()) {
        const std::string memberPath = path.empty() ? key : path + "." + key;
        const auto field = std::ranges::find(fields, key, &Field::name);
        if (field != fields.end()) {
            field->getType().Check(member, memberPath, report);
        } else {
            report(memberPath, std::string(unknownKey));
        }
    }
}

// Converts a struct to a JSON object. JsonFields::WithoutDefaults leaves out fields that are 0, false or empty.
Json JsonRecord::Write(const void* value, JsonFields which) const {
    Json object = Json::object();
    for (const Field& field : fields) {
        const void* fieldValue = static_cast<const char*>(value) + field.offset;
        const JsonType& type = field.getType();
        // When the JSON is read, missing fields keep their initial value. For `int lives = 5`, this would turn 0 into 5. So such a
        // field (startsNonEmpty) is always written.
        const bool canOmit = which == JsonFields::WithoutDefaults && !field.startsNonEmpty && type.IsDefault(fieldValue);
        if (!canOmit) object[std::string(field.name)] = type.Write(fieldValue, which);
    }
    return object;
}

bool JsonRecord::IsDefault(const void* value) const {
    return std::ranges::all_of(fields, [&](const Field& field) {
        return field.getType().IsDefault(static_cast<const char*>(value) + field.offset);
    });
}

// Reads a whole number, which may be quoted. Throws if it is less than `lowest` or greater than `highest`.
std::int64_t ReadWhole(const Json& json, std::int64_t lowest, std::int64_t highest) {
    const Json plain = GetPlain(json);
    if (!plain.is_number_integer()) throw JsonError("not a whole number: " + plain.dump());
    const auto value = plain.get<std::int64_t>();
    const bool hasWrapped = plain.is_number_unsigned() && value < 0;   // the number doesn't fit into 64 bits with a sign
    if (hasWrapped || value < lowest || value > highest) throw JsonError("out of range: " + plain.dump());
    return value;
}

double ReadNumber(const Json& json) {
    const Json plain = GetPlain(json);
    if (!plain.is_number()) throw JsonError("not a number: " + plain.dump());
    return plain.get<double>();
}

// Reads true or false, which may be quoted. All numbers except 0 are true.
bool ReadBool(const Json& json) {
    const Json plain = GetPlain(json);
    if (plain.is_number()) return plain != 0;
    if (!plain.is_boolean()) throw JsonError("neither true nor false: " + plain.dump());
    return plain.get<bool>();
}

std::string ReadText(const Json& json) {
    if (json.is_structured()) throw JsonError("not a text: " + std::string(json.type_name()));
    return json.is_string() ? json.get<std::string>() : json.dump();
}

const Json& CheckType(const Json& json, Json::value_t type) {
    if (json.type() == type) return json;
    throw JsonError(fmt::format("{} in place of {}", json.type_name(), Json(type).type_name()));
}

// JSON numbers are written as doubles. Converts a float so that 0.1f is written as 0.1, and not as 0.10000000149.
Json WriteFloat(float value) {
    const std::string text = fmt::format("{}", value);
    double written = 0;
    std::from_chars(text.data(), text.data() + text.size(), written);
    return written;
}

}  // namespace Engine
