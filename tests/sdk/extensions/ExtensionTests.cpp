#include <gmock/gmock.h>

#include <fstream>

#include "engine/core/Clock.h"
#include "sdk/Folder.h"
#include "sdk/common/extensions/Bytes.h"
#include "sdk/common/extensions/Collections.h"
#include "sdk/common/extensions/DeterministicJson.h"
#include "sdk/common/extensions/Paths.h"
#include "sdk/common/extensions/StringCase.h"

namespace Vantor::CommonSdk {
namespace {

TEST(StringCaseTests, TextIsSplitIntoWordsAndConvertedToEachCase) {
    const struct {
        const char *text, *words, *lowerSnake, *upperSnake, *lowerCamel, *upperCamel, *camelSnake;
    } cases[] = {
        {"userId", "user Id", "user_id", "USER_ID", "userId", "UserId", "User_Id"},
        {"user_id", "user id", "user_id", "USER_ID", "userId", "UserId", "User_Id"},
        {" user-id ", "user id", "user_id", "USER_ID", "userId", "UserId", "User_Id"},
        {"HTMLParserFactory", "HTMLParser Factory", "htmlparser_factory", "HTMLPARSER_FACTORY", "htmlparserFactory",
         "HtmlparserFactory", "Htmlparser_Factory"},
        {"myJSONReader", "my J S O N Reader", "my_j_s_o_n_reader", "MY_J_S_O_N_READER", "myJSONReader", "MyJSONReader",
         "My_J_S_O_N_Reader"},
        {"abc123def", "abc 123 def", "abc_123_def", "ABC_123_DEF", "abc123Def", "Abc123Def", "Abc_123_Def"},
        {"JSONReader", "JSONReader", "jsonreader", "JSONREADER", "jsonreader", "Jsonreader", "Jsonreader"},
        {"AB_CD", "AB CD", "ab_cd", "AB_CD", "abCd", "AbCd", "Ab_Cd"},
        {"a__b", "a b", "a_b", "A_B", "aB", "AB", "A_B"},
        {"_id", "_id", "_id", "_ID", "_id", "_id", "_id"},
        {"größeÄndern", "größe Ändern", "größe_ändern", "GRÖßE_ÄNDERN", "größeÄndern", "GrößeÄndern", "Größe_Ändern"},
        {"x", "x", "x", "X", "x", "X", "X"},
        {"  ", "", "", "", "", "", ""},
    };
    for (auto& each : cases) {
        EXPECT_EQ(fmt::to_string(fmt::join(WordBreaks(each.text), " ")), each.words);
        EXPECT_EQ(ToCase(each.text, StringCase::LowerSnakeCase), each.lowerSnake);
        EXPECT_EQ(ToCase(each.text, StringCase::UpperSnakeCase), each.upperSnake);
        EXPECT_EQ(ToCase(each.text, StringCase::LowerCamelCase), each.lowerCamel);
        EXPECT_EQ(ToCase(each.text, StringCase::UpperCamelCase), each.upperCamel);
        EXPECT_EQ(ToCase(each.text, StringCase::CamelSnakeCase), each.camelSnake);
    }
}

TEST(StringCaseTests, AmbiguousTextHasNoStringCase) {
    const std::pair<const char*, std::optional<StringCase>> cases[] = {
        {"user_id", StringCase::LowerSnakeCase}, {"USER_ID", StringCase::UpperSnakeCase},
        {"userId", StringCase::LowerCamelCase},  {"UserId", StringCase::UpperCamelCase},
        {"Id", StringCase::UpperCamelCase},      {"User_Id", StringCase::CamelSnakeCase},
    };
    for (auto& [text, expected] : cases) EXPECT_EQ(FindStringCase(text), expected) << text;
    for (const char* text : {"id", "ID", "ab_Cd", "user-id", "abc123def", "", "_", "User_ID"}) {
        EXPECT_EQ(FindStringCase(text), std::nullopt) << text;
    }
}

enum class Fact { UserId, None };

TEST(StringCaseTests, EnumNamesAreConvertedToAndFromOtherCases) {
    EXPECT_EQ(WriteEnum(Fact::UserId, StringCase::UpperSnakeCase), "USER_ID");
    EXPECT_EQ(ReadEnum<Fact>("user_id", StringCase::LowerSnakeCase), Fact::UserId);
    EXPECT_EQ(ReadEnum<Fact>("user_id", StringCase::UpperSnakeCase, false), Fact::UserId);
    EXPECT_THROW(ReadEnum<Fact>("user_id", StringCase::UpperSnakeCase), std::invalid_argument);
    EXPECT_THROW(ReadEnum<Fact>("none", StringCase::LowerSnakeCase), std::invalid_argument);
    EXPECT_THROW(ReadEnum<Fact>("no_fact", StringCase::LowerSnakeCase), std::invalid_argument);
}

TEST(DeterministicJsonTests, MembersAreSortedAndFractionsAreLeftOutOfTheHash) {
    const auto json = Engine::Json::parse(R"({"b": 1, "a": [0, 1.5, {}, []], "c": "ä"})");
    const auto other = Engine::Json::parse(R"({"c": "ä", "a": [0, 2.5, {}, []], "b": 1})");
    EXPECT_EQ(ToDeterministicText(json), R"({"a":[0,1.5,{},[]],"b":1,"c":"ä"})");
    EXPECT_EQ(ToDeterministicMd5(json), ToDeterministicMd5(other));
    EXPECT_EQ(ToDeterministicMd5({{"b", 1}, {"a", {0, 1.5}}}),
              ToMd5(std::string("{\"a\":[,],\"b\":\x01}")));
    const std::pair<std::int64_t, std::string> bytes[] = {
        {255, std::string("\xFF\0", 2)}, {-1, "\xFF"}, {256, std::string("\0\1", 2)}, {-129, "\x7F\xFF"}, {-128, "\x80"}};
    for (auto& [number, expected] : bytes) EXPECT_EQ(ToDeterministicMd5(number), ToMd5(expected)) << number;
}

TEST(BytesTests, Md5IsUpperCaseAndInvalidGuidsAreRejected) {
    EXPECT_EQ(ToMd5(""), "D41D8CD98F00B204E9800998ECF8427E");
    EXPECT_EQ(ToUuidBytes("00112233-4455-6677-8899-aabbccddeeff"),
              std::string("\x00\x11\x22\x33\x44\x55\x66\x77\x88\x99\xAA\xBB\xCC\xDD\xEE\xFF", 16));
    for (const char* text : {"", "00112233-4455-6677-8899-aabbccddeef", "00112233-4455-6677-8899-aabbccddeefg", "../a"}) {
        EXPECT_FALSE(IsGuid(text)) << text;
    }
}

TEST(CollectionTests, MapsAreMergedAndListsSplitIntoChunks) {
    std::map<char, int> map = {{'a', 1}, {'b', 1}};
    Merge(map, {{'a', 2}, {'c', 3}});
    EXPECT_EQ(map, (std::map<char, int>{{'a', 2}, {'b', 1}, {'c', 3}}));
    Merge(map, {{'a', 2}, {'d', 4}}, [](int mine, int theirs) { return 10 * mine + theirs; });
    EXPECT_EQ(map, (std::map<char, int>{{'a', 22}, {'b', 1}, {'c', 3}, {'d', 4}}));
    using Chunks = std::vector<std::vector<int>>;
    EXPECT_EQ(Partition<int>({1, 2, 3, 4, 5, 6, 7}, 3), (Chunks{{1, 2, 3}, {4, 5, 6}, {7}}));
    EXPECT_EQ(Partition<int>({}, 3), Chunks());
    EXPECT_THROW(Partition<int>({1}, 0), std::invalid_argument);
}

TEST(PathTests, TouchFileCreatesAndUpdatesFiles) {
    const Folder folder;
    Engine::Clock::Stop();
    const auto file = folder.path / "a";
    EXPECT_TRUE(IsEmptyDirectory(folder.path));
    EXPECT_TRUE(TouchFile(file));
    EXPECT_FALSE(IsEmptyDirectory(folder.path));
    std::ofstream(file) << "text";
    Engine::Clock::Advance(60);
    EXPECT_TRUE(TouchFile(file));
    EXPECT_EQ(GetWriteTime(file), Engine::Clock::GetUnixMilliseconds());
    EXPECT_EQ(std::filesystem::file_size(file), 4);
    EXPECT_FALSE(TouchFile(folder.path / "missing" / "a"));
    EXPECT_TRUE(EqualsPath(file, folder.path / "b" / ".." / "." / "A"));
    EXPECT_FALSE(EqualsPath(file, folder.path));
}

}  // namespace
}  // namespace Vantor::CommonSdk
