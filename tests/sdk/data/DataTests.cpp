#include "sdk/common/data/Data.h"

#include <gmock/gmock.h>

#include "sdk/common/data/Fingerprint.h"
#include "sdk/common/data/Overlay.h"

namespace Vantor::CommonSdk::Data {
namespace {

// Returns the subscripts of a path as a JSON list, or "-" if the path is invalid.
std::string SplitPath(const char* path) {
    try {
        Json subscripts = Json::array();
        const Path split(path);
        for (auto& each : split.GetSubscripts()) std::visit([&](auto& value) { subscripts.push_back(value); }, each);
        return subscripts.dump();
    } catch (const DataError&) {
        return "-";
    }
}

TEST(DataTests, PathsAreSplitIntoKeysAndIndices) {
    const std::pair<const char*, const char*> cases[] = {
        {"a.b[2].c", R"(["a","b",2,"c"])"}, {"a[0][1]", R"(["a",0,1])"}, {"[0]", R"(["",0])"}, {"a..b", R"(["a","","b"])"},
        {R"(a\.b)", R"(["a.b"])"},          {"a[1.b", R"(["a",1,"b"])"}, {"a[x]", "-"},        {"a[1]b", "-"},
        {"a[]", "-"},                       {"a\\", "-"},                {"", R"([""])"},      {"a]", R"(["a]"])"},
    };
    for (auto& [path, subscripts] : cases) EXPECT_EQ(SplitPath(path), subscripts) << path;
    EXPECT_EQ((Path{"a.b", 1, "c"}.ToText()), "a.b[1].c");
}

TEST(DataTests, ValuesAreReadConvertedAndCreatedByPath) {
    Json document = Parse(R"({"a": {"b": [1, "7", 1.5]}, "n": null})");
    EXPECT_EQ(Get<int>(document, "a.b[1]"), 7);
    EXPECT_EQ(Get<int>(document, "a.b[2]"), 2);
    EXPECT_EQ(Get<std::string>(document, (Path{"a", "b", 0})), "1");
    EXPECT_EQ(Get<double>({{"x", true}}, "x"), 1);
    EXPECT_EQ(Opt(document, "a.c", 5) + Opt(document, "n.m", 5) + Opt(document, "a.b[9]", 5), 15);
    EXPECT_EQ(Opt(document, "n", 5) + Get<int>(document, "n"), 0) << "null must count as a value";
    EXPECT_TRUE(Has(document, "n"));
    EXPECT_FALSE(Has(5, "a"));
    EXPECT_EQ(GetOrSetDefault(document, "x.y", 9) + GetOrSetDefault(document, "x.y", 5), 18);
    Set(document, "n[1].z", "new");
    EXPECT_EQ(document["n"].dump(), R"([null,{"z":"new"}])");
    Delete(document, "a.b[1]");
    Delete(document, "a.missing.b");
    EXPECT_EQ(document["a"].dump(), R"({"b":[1]})");

    const auto fail = [](auto read) -> std::string {
        try {
            read();
            return "";
        } catch (const DataError& error) {
            return error.what();
        }
    };
    EXPECT_EQ(fail([] { Get<int>({{"x", 1}}, "y"); }), R"(Missing property: j={"x":1} at path y)");
    EXPECT_EQ(fail([] { Get<int>({{"x", nullptr}}, {"x"}); }), R"(Missing property: j={"x":null} at path x)");
    EXPECT_EQ(fail([] { Get<int>({{"x", "abc"}}, "x"); }),
              R"(Property type mismatch. Expected=int Found=string Data={"x":"abc"} at path x)");
    EXPECT_EQ(fail([] { Get<int>(5, "a"); }), "Non-Dictionary Get access: number at path a");
    for (const Json& number : {Json(5e9), Json(5'000'000'000), Json(1e300), Json("5000000000")}) {
        EXPECT_NE(fail([&] { Get<int>({{"x", number}}, "x"); }), "") << number;
    }
}

TEST(DataTests, MergeAppendsListsAndMergesObjects) {
    const Json into = Parse(R"({"l": [1, 2], "d": {"x": 1}})");
    EXPECT_EQ(Merge(Parse(R"({"l": [3], "d": {"y": 2}})"), into).dump(), R"({"l":[1,2,3],"d":{"x":1,"y":2}})");
    EXPECT_EQ(Merge(Parse(R"({"l": 4, "d": 5})"), into).dump(), R"({"l":[1,2,4],"d":5})");
}

TEST(DataTests, DeltaTurnsOneDocumentIntoAnother) {
    const struct {
        const char *from, *to, *delta;
    } cases[] = {
        {R"({"a":1,"b":2})", R"({"a":1,"b":3})", R"([["b",3]])"},
        {R"({"a":1})", "{}", R"([["a"]])"},
        {R"({"a":0,"b":2})", R"({"a":null,"b":2})", R"([["a",null]])"},
        {"{}", R"({"a":1})", R"([["a",1]])"},
        {R"({"d":{"x":1,"y":2}})", R"({"d":{"x":5,"y":6}})", R"([["d",{"x":5,"y":6}]])"},
        {R"({"d":{"x":1,"y":2}})", R"({"d":{"x":5,"y":2}})", R"([["d.x",5]])"},
        {R"({"d":{"x":1,"y":2}})", R"({"d":{"x":1,"y":2,"z":3,"w":4}})", R"([["d",{"x":1,"y":2,"z":3,"w":4}]])"},
        {R"({"l":[1,2,3]})", R"({"l":[1,5]})", R"([["l[1]",5],["l[2]"]])"},
        {R"({"l":[1,2,3]})", R"({"l":[1,2,3,4]})", R"([["l[3]",4]])"},
        {R"({"l":[1,null]})", R"({"l":[1,null,null]})", R"([["l[2]",null]])"},
        {R"({"a":-1})", R"({"a":18446744073709551615})", R"([["a",18446744073709551615]])"},
        {"{}", R"({"a.b":1,"c[0]":2})", R"([["a\\.b",1],["c\\[0]",2]])"},
        {R"({"a":{"b":[{"c":"x"},2]}})", R"({"a":{"b":[{"c":"y"},2]}})", R"([["a.b[0].c","y"]])"},
    };
    for (auto& [from, to, delta] : cases) {
        Json document = Json::parse(from);
        EXPECT_EQ(GetDelta(document, Json::parse(to)).dump(), delta) << from << to;
        ApplyDelta(document, Json::parse(delta));
        EXPECT_EQ(document, Json::parse(to));
    }
    // The old value is converted to the type of the new one, so 1.5 equals 2. A missing key equals null.
    EXPECT_TRUE(GetDelta({{"a", 1}, {"b", 1.5}, {"c", nullptr}}, {{"a", 1.0}, {"b", 2}, {"d", nullptr}}).empty());

    Json document = Json::object();
    ApplyDelta(document, Json::parse(R"([["a.b[2]","x"],["l<<",1],["l<<",2],["c.d"]])"));
    EXPECT_EQ(document.dump(), R"({"a":{"b":[null,null,"x"]},"l":[1,2]})");
    EXPECT_THAT(GetKeysFromDelta(Json::parse(R"([["a",1],[],["b"]])")), testing::ElementsAre("a", "b"));
    EXPECT_THAT(GetKeysFromDelta(Json::parse(R"([[1,2]])")), testing::IsEmpty());
}

TEST(DataTests, OverlayPatchesOrReplacesAValueWhicheverIsShorter) {
    const struct {
        const char *from, *to, *overlay;
    } cases[] = {
        {R"({"a":1,"b":"xyz","c":{"p":1,"q":2}})", R"({"a":1,"b":"xyz","c":{"p":1,"q":3}})", R"({"c":{"q":3}})"},
        {R"({"c":{"p":1}})", R"({"c":{"p":2}})", R"({"=c":{"p":2}})"},
        {R"({"a":1,"b":2,"c":3})", R"({"a":1})", R"({"-":["b","c"]})"},
        {"{}", R"({"d":{"x":1}})", R"({"=d":{"x":1}})"},
        {"{}", R"({"=k":1})", R"({"\\=k":1})"},
        {R"({"\\k":1,"-":2,"a":3})", R"({"a":3})", R"({"-":["\\\\k","\\-"]})"},
        {R"({"l":[1,2,3]})", R"({"l":[1,9,3,4]})", R"({"l":[1,9,3,4]})"},
        {R"({"l":["aaaaaaaaaa","bbbbbbbbbb",1]})", R"({"l":["aaaaaaaaaa","bbbbbbbbbb",2]})", R"({"l":{"2":2}})"},
        {R"({"l":["aaaaaaaaaa","bbbbbbbbbb"]})", R"({"l":["aaaaaaaaaa","bbbbbbbbbb",7]})", R"({"l":{"+":[7]}})"},
        {R"({"l":["aaaaaaaaaa","bbbbbbbbbb",7]})", R"({"l":["aaaaaaaaaa","bbbbbbbbbb"]})", R"({"l":{"-":2}})"},
        {R"({"a":1})", R"({"a":1.0})", R"({"a":1.0})"},
    };
    for (auto& [from, to, overlay] : cases) {
        Json document = Json::parse(from);
        EXPECT_EQ(ConstructOverlay(document, Json::parse(to)).dump(), overlay) << from << to;
        ApplyOverlay(document, Json::parse(overlay));
        EXPECT_EQ(document.dump(), Json::parse(to).dump());
    }
    Json list = {{"l", {1, 2}}};
    EXPECT_THROW(ApplyOverlay(list, {{"l", {{"-", -1}}}}), DataError);
    EXPECT_EQ(list.dump(), R"({"l":[1,2]})");
}

TEST(DataTests, LaxJsonIsAccepted) {
    EXPECT_EQ(ToStrict("{a: 'x::y', b_1:[true]}"), R"({"a": "x:y", "b_1":[true]})");
    EXPECT_EQ(LaxParse("{a: 1} and more").dump(), R"({"a":1})");
    EXPECT_THROW(Parse("{"), std::invalid_argument);
    EXPECT_THROW(Parse(""), std::invalid_argument);
}

TEST(FingerprintTests, FingerprintIsAPolynomialRemainder) {
    EXPECT_EQ(Fingerprint("abc").Get(), 0x616263);
    Fingerprint fingerprint("hello ");
    fingerprint.Push("world");
    EXPECT_EQ(fingerprint.Get(), 0x5F586CB74C04F);
    fingerprint.Reset();
    fingerprint.Push(std::string_view("\0", 1));
    EXPECT_EQ(fingerprint.Get(), 0);

    EXPECT_EQ(Polynomial{11}.ToText(), "x^3 + x^1 + 1");
    EXPECT_EQ(Polynomial{0}.GetDegree(), -1);
    EXPECT_EQ(Polynomial{5} * Polynomial{3}, Polynomial{15});
    EXPECT_EQ(Polynomial{13} % Polynomial{5}, Polynomial{2});
    EXPECT_THROW(Polynomial{13} % Polynomial{0}, std::invalid_argument);
    EXPECT_EQ(GetGreatestDivisor({9}, {5}), Polynomial{3});
}

}  // namespace
}  // namespace Vantor::CommonSdk::Data
