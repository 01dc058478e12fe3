#include "engine/core/JsonRecord.h"

#include <gtest/gtest.h>

#include <vector>

namespace Engine {

enum class Shade { Dark, Light };
void MarkWrittenByName(Shade);

enum class Role { unknown = -1, Leader, Member };
struct Guest {
    int age = 3;
    std::string name;
};
void MarkUntrusted(const Guest&);

namespace {

struct Fellow : Guest {
    Role role = Role::Leader;
    std::vector<int> scores;
    FIELDS_AFTER(Guest, role, scores)
};

enum class Good { None, Gold = 2, Hearts = 5 };

struct Price {
    int gold = 4;
    float factor = 0;
    std::optional<int> limit;
};

struct Offer {
    std::string id;
    Good good = Good::Gold;
    std::optional<Good> extra;
    std::vector<Price> prices;
    std::map<Good, std::int64_t> amounts;
    std::unique_ptr<Price> sale;
    Json data;
    bool isOpen = false;
};

struct Lamp {
    std::chrono::milliseconds delay{};
    Shade shade = Shade::Dark;
};

Offer Read(const char* text) { return FromJson<Offer>(Json::parse(text)); }

}  // namespace

TEST(JsonRecord, MissingFieldsKeepTheirDefaults) {
    const Offer offer = Read(R"({"id": 7, "prices": [{"gold": "9"}, {"factor": 1}], "amounts": {"Gold": 5000000000},
                                 "sale": {"limit": 0}, "data": [1], "isOpen": "true", "unknown": 1})");
    EXPECT_EQ(offer.id, "7");
    EXPECT_EQ(offer.good, Good::Gold);
    EXPECT_EQ(offer.prices.at(0).gold, 9);
    EXPECT_EQ(offer.prices.at(1).gold, 4);
    EXPECT_EQ(offer.prices.at(1).factor, 1);
    EXPECT_EQ(offer.amounts.at(Good::Gold), 5000000000);
    EXPECT_EQ(offer.sale->limit, 0);
    EXPECT_EQ(offer.data, Json({1}));
    EXPECT_TRUE(offer.isOpen);
}

TEST(JsonRecord, EnumsAreReadByNumberAndName) {
    const struct {
        const char* json;
        Good good;
        std::optional<Good> extra;
    } cases[] = {
        {"2", Good::Gold, Good::Gold},     {"\"Gold\"", Good::Gold, Good::Gold}, {"\"gold\"", Good::Gold, Good::Gold},
        {"\"2\"", Good::Gold, Good::Gold}, {"\"GOLD\"", Good::None, {}},         {"7", Good::None, {}},
        {"null", Good::None, {}},
    };
    for (auto& [json, good, extra] : cases) {
        const Offer offer = Read(fmt::format(R"({{"good": {}, "extra": {}}})", json, json).c_str());
        EXPECT_EQ(offer.good, good) << json;
        EXPECT_EQ(offer.extra, extra) << json;
    }
}

TEST(JsonRecord, InvalidValuesAreRejectedWithTheirPath) {
    for (const char* text : {R"({"prices": [{"gold": 1.5}]})", R"({"prices": [{"gold": 3000000000}]})",
                             R"({"prices": [{"gold": "many"}]})", R"({"prices": {}})"}) {
        try {
            Read(text);
            ADD_FAILURE() << text;
        } catch (const JsonError& error) {
            EXPECT_EQ(std::string(error.what()).find("prices: "), 0u) << error.what();
        }
    }
    const std::string endless = std::string(200'000, '[') + std::string(200'000, ']');
    EXPECT_THROW(FromJson<int>(Json::parse(endless)), JsonError);
}

TEST(JsonRecord, InvalidFieldsInDataOfOtherPlayersAreCleared) {
    const auto fellows = FromJson<std::vector<Fellow>>(Json::parse(
        R"([{"age": 5000000000, "name": "Ada", "role": "King", "scores": [1, "much"]}, 7, {"age": 4, "name": {}, "role": []}])"));
    ASSERT_EQ(fellows.size(), 2);
    EXPECT_EQ(fellows[0].age, 0);
    EXPECT_EQ(fellows[0].name, "Ada");
    EXPECT_TRUE(fellows[0].scores.empty());
    EXPECT_EQ(fellows[1].age, 4);
    EXPECT_EQ(fellows[1].name, "");
    for (const Fellow& fellow : fellows) EXPECT_EQ(fellow.role, Role::unknown);   // an invalid role must not make anyone a leader
}

TEST(JsonRecord, FieldsThatAreZeroCanBeLeftOut) {
    EXPECT_EQ(ToJson(Price{.factor = 0.1f}).dump(), R"({"gold":4,"factor":0.1,"limit":null})");
    EXPECT_EQ(ToJson(Price{.limit = 0}, JsonFields::WithoutDefaults).dump(), R"({"gold":4,"limit":0})");

    // The `gold` of a price is written even if it is 0. Otherwise it would be read back as its default, which is 4.
    Offer offer{.amounts = {{Good::Hearts, 1}}};
    offer.prices.push_back({.gold = 0, .factor = 2});
    EXPECT_EQ(ToJson(offer, JsonFields::WithoutDefaults).dump(),
              R"({"good":2,"prices":[{"gold":0,"factor":2.0}],"amounts":{"Hearts":1}})");
}

TEST(JsonRecord, EveryFloatIsWrittenAsValidJson) {   // an invalid number would make the whole document unreadable
    for (const float value : {0.1f, 2.0f, 0.00001f, 3e-10f, 1e16f, 1e30f, -1e16f}) {
        const std::string text = ToJson(value).dump();
        EXPECT_EQ(FromJson<float>(Json::parse(text, nullptr, false)), value) << text;
    }
    EXPECT_EQ(ToJson(std::numeric_limits<float>::infinity()).dump(), "null");
}

TEST(JsonRecord, DurationsAreWrittenAsNumbersAndMarkedEnumsByName) {
    const auto lamp = FromJson<Lamp>({{"delay", -1500}, {"shade", 1}});
    EXPECT_EQ(lamp.delay, std::chrono::milliseconds(-1500));
    EXPECT_EQ(ToJson(lamp).dump(), R"({"delay":-1500,"shade":"Light"})");
    EXPECT_THROW(FromJson<Lamp>({{"delay", 1.5}}), JsonError);
}

}  // namespace Engine
