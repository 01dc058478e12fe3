#include "engine/core/AuthoredJson.h"

#include <map>
#include <vector>

#include <gtest/gtest.h>

#include "engine/core/JsonRecord.h"

namespace Engine {
namespace {

enum class Flavor { Plain, Honey };

struct Cake {
    std::string name;
    int slices = 0;
    Flavor flavor = Flavor::Plain;
};

struct Bakery {
    std::vector<Cake> cakes;
    std::map<std::string, int> prices;
    int ovens = 1;
};

}  // namespace

TEST(AuthoredJson, SeveralFilesAreMerged) {
    AuthoredJson authored;
    authored.Read("a.json", R"({
        // A classic.
        "cakes": [{"name": "Pastel", "slices": 1}],
        "prices": {"Pastel": 2}
    })");
    authored.Read("b.json", R"({"cakes": [{"name": "Bolo", "flavor": "Honey"}], "prices": {"Bolo": 3}, "ovens": 2})");
    authored.Check(GetJsonType<Bakery>());
    EXPECT_TRUE(authored.GetMistakes().empty());

    const auto bakery = FromJson<Bakery>(authored.Get());
    ASSERT_EQ(bakery.cakes.size(), 2u);
    EXPECT_EQ(bakery.cakes[1].flavor, Flavor::Honey);
    EXPECT_EQ(bakery.prices, (std::map<std::string, int>{{"Pastel", 2}, {"Bolo", 3}}));
    EXPECT_EQ(bakery.ovens, 2);
}

TEST(AuthoredJson, MistakesAreReportedWithFileAndLine) {
    const struct {
        const char* text;
        const char* mistake;
    } cases[] = {
        {"{\n\"cakes\": [\n{\"slize\": 1}]}", "b.json:3: cakes.0.slize: unknown key"},
        {"{\"cakes\": [{}, {\n\"slices\": \"two\"}]}", "b.json:2: cakes.1.slices: "},
        {"{\n\"cakes\": [{\"flavor\": \"Salt\"}]}", "b.json:2: cakes.0.flavor: 'Salt' is none of Plain, Honey"},
        {"{\"prices\": {}, \n\n\"ovens\": 3}", "b.json:3: ovens: already defined in a.json:1"},
        {"{\"cakes\": [}", "b.json:1: "},
    };
    for (auto& [text, mistake] : cases) {
        AuthoredJson authored;
        authored.Read("a.json", R"({"ovens": 2})");
        authored.Read("b.json", text);
        authored.Check(GetJsonType<Bakery>());
        ASSERT_EQ(authored.GetMistakes().size(), 1u) << text;
        EXPECT_TRUE(authored.GetMistakes()[0].starts_with(mistake)) << authored.GetMistakes()[0];
    }
}

TEST(AuthoredJson, SecondDefinitionWithAnotherTypeIsIgnored) {
    AuthoredJson authored;
    authored.Read("a.json", R"({"cakes": [], "ovens": 2})");
    authored.Read("b.json", R"({"cakes": {"Bolo": 1}, "ovens": {"gas": [{}, 1]}, "prices": {"Bolo": 3}})");
    EXPECT_EQ(authored.GetMistakes().size(), 2u);
    EXPECT_EQ(authored.Get().dump(), R"({"cakes":[],"ovens":2,"prices":{"Bolo":3}})");
}

}  // namespace Engine
