#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

#include "engine/core/JsonRecord.h"

namespace Corvex {
enum class ErrorCodes : std::int32_t;
}

namespace Corvex::Extension {

// Reads parsed JSON from the backend, such as {"identifier": 938, "data": {…}}.
class JsonDataExtension {
public:
    using Value = std::variant<bool, std::int64_t, double, std::string>;

    static bool IsObject(const Engine::Json& json) { return json.is_object(); }
    static bool IsArray(const Engine::Json& json) { return json.is_array(); }
    static void Clear(Engine::Json& json);   // removes all elements of an array, or all members of an object

    static std::optional<std::string> GetStringValue(const Engine::Json& json, std::string_view key);
    static std::optional<std::int64_t> GetErrorNumber(const Engine::Json& json);   // the value of "identifier"
    static std::optional<ErrorCodes> GetErrorCode(const Engine::Json& json);   // may return a code that isn't listed in ErrorCodes
    static Value GetValueObject(const Engine::Json& json);   // throws for null, arrays and objects

    template <class T>
    static T GetData(const Engine::Json& json) {
        return json.is_object() && json.contains("data") ? Engine::FromJson<T>(json["data"]) : T();
    }
};

}  // namespace Corvex::Extension
