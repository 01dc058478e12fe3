#include "game/foundation/extensions/JsonDataExtension.h"

#include <utility>

namespace Corvex::Extension {

using Engine::Json;

void JsonDataExtension::Clear(Json& json) {
    if (json.is_structured()) json.clear();
}

// Returns a member of a JSON object as text, whatever its type is. Returns nothing if there is no such member.
std::optional<std::string> JsonDataExtension::GetStringValue(const Json& json, std::string_view key) {
    if (!json.is_object()) return {};
    const auto member = json.find(key);
    if (member == json.end()) return {};
    switch (member->type()) {
        case Json::value_t::null: return "";
        case Json::value_t::boolean: return member->get<bool>() ? "True" : "False";   // as in the game's other texts for services
        case Json::value_t::string: return member->get<std::string>();
        default: return member->dump(2);
    }
}

// The backend reports errors as {"identifier": 938}. Returns this number, or nothing if there is none or it is too large.
std::optional<std::int64_t> JsonDataExtension::GetErrorNumber(const Json& json) {
    if (!json.is_object()) return {};
    const auto identifier = json.find("identifier");
    if (identifier == json.end() || !identifier->is_number_integer()) return {};
    const bool isTooLarge = identifier->is_number_unsigned() && !std::in_range<std::int64_t>(identifier->get<std::uint64_t>());
    return isTooLarge ? std::nullopt : std::optional(identifier->get<std::int64_t>());
}

std::optional<ErrorCodes> JsonDataExtension::GetErrorCode(const Json& json) {
    const auto number = GetErrorNumber(json);
    if (!number || !std::in_range<std::int32_t>(*number)) return {};
    return static_cast<ErrorCodes>(static_cast<std::int32_t>(*number));
}

// Converts a single JSON value to a C++ value. Throws for arrays, objects and null.
JsonDataExtension::Value JsonDataExtension::GetValueObject(const Json& json) {
    if (json.is_boolean()) return json.get<bool>();
    if (json.is_number_integer()) return Engine::FromJson<std::int64_t>(json);
    if (json.is_number()) return json.get<double>();
    if (json.is_string()) return json.get<std::string>();

    std::string kind = json.type_name();
    kind[0] -= 'a' - 'A';   // "Array", "Object" or "Null"
    throw Engine::JsonError("JsonData does not have a value: " + kind);
}

}  // namespace Corvex::Extension
