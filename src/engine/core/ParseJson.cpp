#include "engine/core/ParseJson.h"

#include <nlohmann/json.hpp>

namespace Engine {
namespace {

// Returns how deeply the lists and objects in a JSON text are nested. Brackets in quoted texts don't count.
int MeasureDepth(std::string_view json) {
    int depth = 0, maxDepth = 0;
    bool isInQuotes = false;
    for (std::size_t i = 0; i < json.size(); ++i) {
        const char character = json[i];
        if (character == '"') isInQuotes = !isInQuotes;
        if (isInQuotes && character == '\\') ++i;   // skips the next character, which may be a quotation mark
        if (isInQuotes) continue;
        if (character == '[' || character == '{') maxDepth = std::max(maxDepth, ++depth);
        if (character == ']' || character == '}') --depth;
    }
    return maxDepth;
}

}  // namespace

Json ParseJson(std::string_view text) {
    constexpr int maxDepth = 200;
    if (MeasureDepth(text) > maxDepth) throw JsonError("nested too deeply");
    try {
        return Json::parse(text);
    } catch (const Json::exception& error) {
        throw JsonError(error.what());
    }
}

}  // namespace Engine
