#include "game/foundation/extensions/JsonExtension.h"

#include <gtest/gtest.h>

#include "engine/core/Encoding.h"
#include "game/foundation/extensions/AESUtility.h"
#include "game/foundation/extensions/JsonDataExtension.h"
#include "game/foundation/extensions/Tuple.h"

namespace Corvex::Extension {

using Engine::Json;
using Data = JsonDataExtension;

TEST(JsonExtension, ListsAreWrittenAsJson) {
    EXPECT_EQ(JsonExtension::ToJson(std::vector<std::string>{"a", "b"}), R"(["a","b"])");
    EXPECT_EQ(JsonExtension::ToJson(std::vector<std::string>{"\"\\\n"}), R"(["\"\\\n"])");
    EXPECT_EQ(JsonExtension::ToJson(std::vector<std::string>()), R"([""])");
    EXPECT_EQ(JsonExtension::ToJson(std::vector<int>()), "[]");
}

TEST(JsonExtension, DefaultValuesAreLeftOutOfJson) {
    struct Gift {
        int gold = 0;
        std::optional<std::string> text;
        int hearts = 0;
    };
    EXPECT_EQ(JsonExtension::ToJson(Gift{.hearts = 2}), R"({"hearts":2})");
    EXPECT_EQ(JsonExtension::ToJson(Gift{.hearts = 2}, Formatting::Indented), "{\n  \"hearts\": 2\n}");
}

TEST(JsonExtension, EncryptedAssetsAreDecrypted) {
    const auto encrypt = [](const std::string& text) {
        return Json{{"Content", Engine::ToBase64(AESUtility::Encrypt(text))}}.dump();
    };
    EXPECT_EQ(JsonExtension::GetDecryptedJson(encrypt(R"({"gold": 5})")), Json({{"gold", 5}}));
    for (const std::string& asset : {encrypt("{"), std::string("{}"), std::string(R"({"Content": "AAAA"})")}) {
        EXPECT_ANY_THROW(JsonExtension::GetDecryptedJson(asset)) << asset;
    }
}

TEST(JsonDataExtension, MembersAreConvertedToText) {
    const Json json = {{"number", 5}, {"text", "a"}, {"truth", true}, {"null", nullptr}, {"list", {1}}};
    const std::pair<const char*, std::optional<std::string>> cases[] = {
        {"number", "5"}, {"text", "a"}, {"truth", "True"}, {"null", ""}, {"list", "[\n  1\n]"}, {"other", {}},
    };
    for (auto& [key, text] : cases) EXPECT_EQ(Data::GetStringValue(json, key), text) << key;
    EXPECT_EQ(Data::GetStringValue(Json::array(), "number"), std::nullopt);
}

TEST(JsonDataExtension, BackendRepliesAreRead) {
    EXPECT_EQ(Data::GetErrorCode({{"identifier", 938}}), ErrorCodes(938));
    EXPECT_EQ(Data::GetErrorCode({{"identifier", "938"}}), std::nullopt);
    EXPECT_EQ(Data::GetErrorCode(nullptr), std::nullopt);
    EXPECT_EQ(Data::GetErrorCode({{"identifier", 3000000000}}), std::nullopt);

    EXPECT_EQ(Data::GetData<int>({{"data", 3}}), 3);
    EXPECT_EQ(Data::GetData<int>(Json::array()), 0);
}

TEST(JsonDataExtension, OnlyNumbersTextsAndBooleansAreConverted) {
    EXPECT_EQ(Data::GetValueObject(2), Data::Value(std::int64_t(2)));
    EXPECT_EQ(Data::GetValueObject(2.0), Data::Value(2.0));
    EXPECT_EQ(Data::GetValueObject(true), Data::Value(true));
    EXPECT_EQ(Data::GetValueObject("2"), Data::Value("2"));
    try {
        Data::GetValueObject(nullptr);
        ADD_FAILURE();
    } catch (const Engine::JsonError& error) {
        EXPECT_STREQ(error.what(), "JsonData does not have a value: Null");
    }
}

TEST(Tuple, TupleInAListCanBeChanged) {
    std::vector moves = {Zuzivaz::Tuple{1, 'a'}};
    moves[0].item1 = 2;
    EXPECT_EQ(moves[0].item1, 2);
    EXPECT_EQ((Zuzivaz::Tuple<int, int, int>{{1, 2}, 3}.item3), 3);
}

}  // namespace Corvex::Extension
