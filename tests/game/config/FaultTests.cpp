#include "configuration/GameDocument.h"
#include "game/config/ConfigTest.h"
#include "game/config/documents/Encryption.h"

#include <gmock/gmock.h>

#include <fmt/ranges.h>

#include "engine/core/Strings.h"

namespace Corvex {
namespace {

using Engine::Json;

// Finds a value by its path. List entries are found by index or ID, and "+" adds a new entry.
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
    bool isHarmful;   // true if the game must reject the whole document; other mistakes are only reported when the game is built
} faults[] = {
    {"contentContainer/cities", "[]", "there are no cities", true},
    {"contentContainer/cities/1/levelCount", "0", "contentContainer.cities.1: the city 1 'Venice' has no levels", true},
    {"contentContainer/cities/1/levelCount", "60000000",
     "contentContainer.cities.1.levelCount: must be between 0 and 1000, not 60000000", true},
    {"contentContainer/cities/3/cityId", "2000000000",
     "contentContainer.cities.3.cityId: must be between 0 and 999, not 2000000000", true},
    {"contentContainer/cities/+", R"({"cityId": 2000000000, "cityName": "Atlantis", "releaseTimestamp": 9999999999999})",
     "cityId: must be between 0 and 999, not 2000000000", true},
    {"contentContainer/cities/1/gates", "[]", "contentContainer.cities.1.gates: Venice has no gate", true},
    {"contentContainer/cities/1/gates/+", R"({"levelNumber": 60, "usedCollectablesAmount": 3})", "Venice has 4 gates", true},
    {"contentContainer/cities/1/gates/2/levelNumber", "61", "gates.2.levelNumber: must be between 41 and 60, not 61", true},
    {"contentContainer/cities/1/gates/1/levelNumber", "60", "gates.2: there are no levels between the previous gate", true},
    {"events/goldenSpin/rewards/3/multiplier", "0", "rewards.3: prizes of a golden wheel need a multiplier greater than 0", true},
    {"products/hint1/price/gold", "-40", "the price must not be negative: -40", true},
    {"products/mysteryBig/price/shells", "-1", "the price must not be negative: -1", true},
    {"consumablesConfiguration/heart/respawnDuration/time", R"("30 min")", R"(not a duration such as 00:30:00: "30 min")", true},
    {"consumablesConfiguration/heart/respawnDuration/time", R"("999999.00:30:00")", "must not be longer than 30 days: 999999", true},
    {"consumablesConfiguration/heart/maxCount", "0", "heart.maxCount: must be between 1 and 1000, not 0", true},

    {"contentContainer/cities/1/gates/0/usedCollectablesAmount", "9",
     "needs 20 souvenirs, but the city's file in assets/souvenirs has 16", false},
    {"contentContainer/cities/0/gates/0/levelNumber", "15", "the first gate must not come before level 20", false},
    {"contentContainer/cities/1/levelCount", "61",
     "levelCount: needs 61 levels, but the city's file in assets/worlds has 60", false},
    {"contentContainer/cities/1/cityId", "5", "cities must be sorted by cityId: 2 comes after 5", false},
    {"contentContainer/shortCities/+", R"({"cityId": 99, "cityName": "Venice", "levelCount": 60, "gates": [{"levelNumber": 60}]})",
     "the last city must be the same as in contentContainer.cities", false},
    {"consumablesConfiguration", "{}", "the group \"heart\" is missing, which has the number of lives", false},
    {"microEvents/stars/goal/goal", R"("OpenPiggyBank")", "the game never counts this goal", false},
    {"microEvents/stars/goal/target", "0", "must be greater than 0", false},
    {"dynamicChallenges/0/challengeType", R"("Dance")", "no such task: \"Dance\"", false},
    {"dynamicChallenges/0/goals", "[5]", "needs at least 3 goals, one for each task of the day", false},
    {"dynamicChallenges/0/minWorld", "9", "there are only", false},
    {"offers/weekend/appearance/skins/0", R"("snow")", "no pictures of standardoffers/snow", false},
    {"events/winterLighthouse/skin", R"("snow")", "no pictures of snow", false},
    {"events/springTheme/addressableName", R"("snow")", "no pictures of themes/snow", false},
    {"events/luckyStreak/rankedRewards/0/booster", R"("Rocket")", "no such booster: \"Rocket\"", false},
    {"events/superBomb/boosterType", R"("Rocket")", "no such booster: \"Rocket\"", false},
    {"events/welcomeWeek/rewardBundleIds", R"(["welcomeDay1"])", "the event doesn't have a reward for each day", false},
    {"events/lighthouse/nodesCount", "12", "the event has a checkpoint above its last floor", false},
    {"events/lighthouse/strikesCount", "4", "the event has more than three balloons", false},
    {"events/regatta/stageConfigs/0/numberOfEasyBots", "4", "the event has a race with more than four other boats", false},
    {"events/regatta/stageConfigs/+", R"({"numberOfWins": 9})", "the event has more than three races", false},
    {"events/regatta/stageConfigs/1/numberOfWins", "0", "the event has a race without numberOfWins", false},
    {"bundles/videoGift", R"({"id": "videoGift"})", "the bundle is empty: \"videoGift\"", false},
    {"bundles/+", R"({"id": "videoGift", "goods": {"Gold": 5}})", "duplicate id: \"videoGift\"", false},
    {"offers/weekend/numericId", "1000", "duplicate numericId: 1000", false},
    {"ui/continuePopup/continueShowDuration/time", R"("10 s")", R"(not a duration such as 00:30:00: "10 s")", false},
    {"bundlePackGoodsLayout/0/layoutId", R"("sack")", "no such layout: \"pack\"", false},
    {"products/cityPassTicket/price/storeId", R"("citypass")", "not in assets/store/catalogue.json: \"citypass\"", false},
    {"filteredMobileAnalyticEvents/0", R"("UITuched")", "no such event: \"UITuched\"", false},
    {"ui/playPopup/boost5ProductId", R"("dart3")", "the game ignores this key", false},
    {"core/segmentations/+", R"({"id": "nobody"})", "unused rule: \"nobody\"", false},
};

}  // namespace

TEST_F(ConfigTest, MistakesAreReportedAndHarmfulDocumentsRejected) {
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
