#include "engine/core/JsonRecord.h"

namespace Engine {
namespace {

// A number or truth value, which may stand in quotes.
Json GetPlain(const Json& json) {
    if (!json.is_string()) return json;
    const auto& text = json.get_ref<const std::string&>();
    Json plain = Json::parse(text, nullptr, false);
    if (!plain.is_number() && !plain.is_boolean()) throw JsonError("not a number: " + text);
    return plain;
}

}  // namespace

std::int64_t ReadWhole(const Json& json, std::int64_t lowest, std::int64_t highest) {
    const Json plain = GetPlain(json);
    if (!plain.is_number_integer()) throw JsonError("not a whole number: " + plain.dump());
    const auto value = plain.get<std::int64_t>();
    const bool hasWrapped = plain.is_number_unsigned() && value < 0;
    if (hasWrapped || value < lowest || value > highest) throw JsonError("out of range: " + plain.dump());
    return value;
}

double ReadNumber(const Json& json) {
    const Json plain = GetPlain(json);
    if (!plain.is_number()) throw JsonError("not a number: " + plain.dump());
    return plain.get<double>();
}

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

Json WriteFloat(float value) { return Json::parse(fmt::format("{:#}", value), nullptr, false); }

void ReadMember(const Json& object, std::string_view name, void* field, void (*read)(const Json& json, void* field)) {
    const auto member = object.find(name);
    if (member == object.end()) return;
    try {
        read(*member, field);
    } catch (const JsonError& error) {
        throw JsonError(fmt::format("{}: {}", name, error.what()));
    }
}

}  // namespace Engine
