#include "engine/core/ParseJson.h"

#include <nlohmann/json.hpp>

namespace Engine {
namespace {

bool IsNestedDeeper(std::string_view text, int most) {
    bool isQuoted = false;
    int depth = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char letter = text[i];
        if (letter == '"') isQuoted = !isQuoted;
        if (isQuoted) {
            if (letter == '\\') ++i;
        } else if (letter == '[' || letter == '{') {
            if (++depth > most) return true;
        } else if (letter == ']' || letter == '}') {
            --depth;
        }
    }
    return false;
}

}  // namespace

Json ParseJson(std::string_view text, int most) {
    if (IsNestedDeeper(text, most)) throw JsonError("nested too deep");
    return Json::parse(text);
}

}  // namespace Engine
