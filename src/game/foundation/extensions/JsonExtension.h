#pragma once

#include <string>
#include <vector>

#include "engine/core/JsonRecord.h"

namespace Corvex::Extension {

enum class Formatting { None, Indented };

class JsonExtension {
public:
    // Omits fields that have their default values.
    template <class T>
    static std::string ToJson(const T& value, Formatting formatting = Formatting::None) {
        return Write(Engine::ToJson(value, Engine::JsonFields::WithoutDefaults), formatting);
    }
    // Writes an empty list as [""], because its readers expect at least one text.
    static std::string ToJson(const std::vector<std::string>& texts);
    static std::string ToJson(const std::vector<int>& numbers);

    // Use these two functions in headers. Including the JSON parser there would make each file compile about a second longer.
    static std::string ToText(const Engine::Json& json) { return Write(json, Formatting::None); }
    static Engine::Json Parse(const std::string& text);   // throws if the text is invalid

    // Reads an encrypted asset, which players must not change. Its format is {"Content": "encrypted JSON in Base64"}.
    static Engine::Json GetDecryptedJson(const std::string& asset);

private:
    static std::string Write(const Engine::Json& json, Formatting formatting);
};

}  // namespace Corvex::Extension
