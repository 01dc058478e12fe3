#include "engine/core/ParseJson.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

namespace Engine {
namespace {

std::string Nest(int depth) { return std::string(depth, '[') + std::string(depth, ']'); }

}  // namespace

TEST(ParseJson, InvalidOrTooDeeplyNestedJsonIsRejected) {
    for (const std::string& text :
         {std::string(R"({"a": [1, -2, 0.5, 18446744073709551615, true, null, []], "b": {"c": "\u00e9"}, "a": {}})"),
          std::string("7"), Nest(200), R"(["\\\"", ")" + Nest(201) + "\"]"}) {
        EXPECT_EQ(ParseJson(text), Json::parse(text)) << text;
    }
    for (const std::string& text : {std::string(), std::string("{\"a\"}"), std::string("1 2"), Nest(201), Nest(200'000)}) {
        EXPECT_THROW(ParseJson(text), JsonError) << text.substr(0, 10);
    }
}

}  // namespace Engine
