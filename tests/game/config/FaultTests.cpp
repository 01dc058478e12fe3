#include "configuration/GameDocument.h"
#include "game/config/ConfigTest.h"
#include "game/config/documents/Encryption.h"

#include <gmock/gmock.h>

#include <fmt/ranges.h>

#include "engine/core/Strings.h"

namespace Corvex {
namespace {

using Engine::Json;

// Finds a row by its keys, and the entry of a list by its place or by its id; "+" adds one.
Json& Find(Json& document, const std::string& keys) {
    Json* row = &document;
    for (const std::string_view part : Engine::Split(keys, '/')) {
        const std::string key(part);
        const auto entry = std::ranges::find_if(*row, [&](const Json& each) { return each.is_object() && each.value("id", "") == key; });
        if (!row->is_array()) {
            row = &(*row)[key];
        } else if (entry != row->end()) {
            row = &*entry;
        } else {
            row = key == "+" ? &row->emplace_back() : &row->at(std::stoul(key));
        }
    }
    return *row;
}

std::string ListMistakes(const Json& document) {
    Engine::AuthoredJson authored;
    authored.Read("game.json", document.dump());
    CheckGameDocument(authored);
    return fmt::format("{}", fmt::join(authored.GetMistakes(), "\n"));
}

const struct {
    const char* row;
    const char* value;
    const char* mistake;
    bool isHarmful;   // the game refuses it, too
} faults[] = {
    {"contentContainer/cities", "[]", "there are no cities", true},
    {"contentContainer/cities/1/levelCount", "0", "contentContainer.cities.1: the city 1 'Venice' has no levels", true},
    {"contentContainer/cities/1/levelCount", "60000000", "contentContainer.cities.1: Venice is city 1 and has 60000000 levels", true},
    {"contentContainer/cities/3/cityId", "2000000000", "Nagasaki is city 2000000000 and has 60 levels", true},
    {"contentContainer/cities/+", R"({"cityId": 2000000000, "cityName": "Atlantis", "releaseTimestamp": 9999999999999})",
     "Atlantis is city 2000000000", true},
    {"contentContainer/cities/1/gates", "[]", "contentContainer.cities.1.gates: Venice has no gate", true},
    {"contentContainer/cities/1/gates/+", R"({"levelNumber": 60, "usedCollectablesAmount": 3})", "Venice has 4 gates", true},
    {"contentContainer/cities/1/gates/2/levelNumber", "61", "a gate behind level 61 of 60", true},
    {"events/goldenSpin/rewards/3/multiplier", "0", "rewards.3: a golden prize without a multiplier", true},
    {"products/hint1/price/gold", "-40", "a price of -40", true},
    {"products/mysteryBig/price/shells", "-1", "a price of -1", true},
    {"consumablesConfiguration/heart/respawnDuration/time", R"("30 min")", R"(no length of time, as 00:30:00 is: "30 min")", true},

    {"contentContainer/cities/1/gates/0/usedCollectablesAmount", "9", "20 are asked for, and 16 drawn", false},
    {"contentContainer/cities/1/levelCount", "61", "levelCount: 61 are asked for, and 60 drawn", false},
    {"contentContainer/cities/1/cityId", "5", "order of their numbers, and 2 comes behind 5", false},
    {"contentContainer/shortCities/3/cityName", R"("Venice")", "nobody comes to Nagasaki", false},
    {"consumablesConfiguration", "{}", "it doesn't say how many lives there are", false},
    {"microEvents/stars/goal/goal", R"("OpenPiggyBank")", "nothing can fulfil it", false},
    {"microEvents/stars/goal/target", "0", "fulfilled at once", false},
    {"dynamicChallenges/0/challengeType", R"("Dance")", "no such task: \"Dance\"", false},
    {"dynamicChallenges/0/goals", "[5]", "a day has three tasks", false},
    {"dynamicChallenges/0/minWorld", "9", "there is no such city", false},
    {"offers/weekend/appearance/skins/0", R"("snow")", "no pictures of standardoffers/snow", false},
    {"events/winterLighthouse/skin", R"("snow")", "no pictures of snow", false},
    {"events/springTheme/addressableName", R"("snow")", "no pictures of themes/snow", false},
    {"events/luckyStreak/rankedRewards/0/booster", R"("Rocket")", "no such booster: \"Rocket\"", false},
    {"events/superBomb/boosterType", R"("Rocket")", "no such booster: \"Rocket\"", false},
    {"events/welcomeWeek/rewardBundleIds", R"(["welcomeDay1"])", "it hasn't a reward for each day", false},
    {"bundles/videoGift", R"({"id": "videoGift"})", "it gives nothing: \"videoGift\"", false},
    {"bundles/+", R"({"id": "videoGift", "goods": {"Gold": 5}})", "another one has this, too: \"videoGift\"", false},
    {"offers/weekend/numericId", "1000", "another one has this, too: 1000", false},
    {"ui/continuePopup/continueShowDuration/time", R"("10 s")", R"(no length of time, as 00:30:00 is: "10 s")", false},
    {"bundlePackGoodsLayout/0/layoutId", R"("sack")", "no such layout: \"pack\"", false},
    {"products/cityPassTicket/price/storeId", R"("citypass")", "not in assets/store/catalogue.json: \"citypass\"", false},
    {"filteredMobileAnalyticEvents/0", R"("UITuched")", "no such event: \"UITuched\"", false},
    {"ui/playPopup/boost5ProductId", R"("dart3")", "nobody reads it", false},
    {"core/segmentations/+", R"({"id": "nobody"})", "nobody refers to the rule \"nobody\"", false},
};

}  // namespace

TEST_F(ConfigTest, AFaultIsNamedBeforeItReachesPlayersAndWhatWouldHarmThemTheGameRefuses) {
    const Json builtIn = *Encryption::GetCheckedJsonData("gameConfiguration");
    EXPECT_EQ(ListMistakes(builtIn), "");
    for (const auto& fault : faults) {
        SCOPED_TRACE(fault.row);
        Json document = builtIn;
        Find(document, fault.row) = Json::parse(fault.value);
        EXPECT_THAT(ListMistakes(document), testing::HasSubstr(fault.mistake));

        config->UpdateGameConfiguration(builtIn.dump());
        TakeLog();
        document["country"] = "PT";
        config->UpdateGameConfiguration(document.dump());
        EXPECT_EQ(config->GetGameConfiguration()->country, fault.isHarmful ? "" : "PT");
        if (fault.isHarmful) EXPECT_THAT(TakeLog(), testing::HasSubstr(fault.mistake));
    }
}

}  // namespace Corvex
