#pragma once

#include <string>
#include <vector>

#include "engine/core/JsonRecord.h"

namespace Corvex::Extension {

enum class Formatting { None, Indented };

class JsonExtension {
public:
    // Without the fields that say nothing.
    template <class T>
    static std::string ToJson(const T& value, Formatting formatting = Formatting::None) {
        return Write(Engine::ToJson(value, Engine::JsonFields::WithoutDefaults), formatting);
    }
    // No texts give one empty text: what reads these lists expects that.
    static std::string ToJson(const std::vector<std::string>& texts);
    static std::string ToJson(const std::vector<int>& numbers);

    // For headers: a parser in each file that includes one would take the compiler a second.
    static std::string ToText(const Engine::Json& json) { return Write(json, Formatting::None); }
    static Engine::Json Parse(const std::string& text);   // throws what it can't read

    // Of an asset that players are not to change: {"Content": enciphered JSON in Base64}.
    static Engine::Json GetDecryptedJson(const std::string& asset);

private:
    static std::string Write(const Engine::Json& json, Formatting formatting);
};

}  // namespace Corvex::Extension
