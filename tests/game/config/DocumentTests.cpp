#include "game/config/ConfigTest.h"

#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/World.h"
#include "game/backend/GameConfigLoader.h"
#include "services/backend/BackendContent.h"

namespace Corvex {

using Engine::Preferences;

class DocumentTest : public ConfigTest {
protected:
    static GameConfigBehaviour& Restart() {   // simulates a restart of the game
        Engine::World::Reset();
        return MakeHub();
    }
};

TEST_F(DocumentTest, FirstStartUsesTheBuiltInDocuments) {
    EXPECT_FALSE(config->GetGameConfiguration()->bundles.empty());
    EXPECT_TRUE(config->GetAdsConfiguration().IsFreeHeartAllowed());
    EXPECT_EQ(config->GetLocalNotificationConfiguration().GetConfiguration(), nullptr);
    EXPECT_TRUE(Preferences::Has("GameConfiguration"));
    EXPECT_FALSE(Preferences::Has("LocalNotificationConfiguration"));
    EXPECT_EQ(TakeLog(), "");
}

// Values such as false and 0 must be saved, too, because the defaults are different.
TEST_F(DocumentTest, ServerConfigurationSurvivesARestart) {
    Use(R"({"useOnlineLogger": false, "pricePerSouvenir": 0, "progressSaveMethod": "KeyValueStore",
            "consumablesConfiguration": {"boostBombs": {"tileCount": 0}}})");

    const GameConfigurationWrapper& kept = *Restart().GetGameConfiguration();
    EXPECT_FALSE(kept.useOnlineLogger);
    EXPECT_EQ(kept.pricePerSouvenir, 0);
    EXPECT_EQ(kept.progressSaveMethod, ProgressSaveMethod::KeyValueStore);
    EXPECT_EQ(kept.consumablesConfiguration.boostBombs.tileCount, 0);
    EXPECT_EQ(kept.consumablesConfiguration.boostBombs.blastedPairs, 2);
    EXPECT_EQ(kept.consumablesConfiguration.heart.maxCount, 5);
}

TEST_F(DocumentTest, DocumentOfAnotherGameVersionIsIgnored) {
    Preferences::SetText("GameConfiguration", R"({"clientVersion": "1.0.0", "core": {}, "country": "PT"})");
    const GameConfigurationWrapper& document = *Restart().GetGameConfiguration();
    EXPECT_EQ(document.country, "");
    EXPECT_EQ(document.clientVersion, Engine::Platform::GetAppVersion());
}

TEST_F(DocumentTest, UpdateReplacesTheDocumentButKeepsTheBackendsEvents) {
    const std::size_t own = config->GetGameConfiguration()->events.size();
    const auto update = [] {   // simulates the first start of a new version, and the start after that
        Preferences::SetText("gameVersion", "1.0.0");
        Restart();
        return Restart().GetGameConfiguration();
    };
    Use(R"({"country": "PT", "events": [{"type": "Theme", "id": "theirs"}], "bundles": [{"id": "itsGift"}],
            "core": {"segmentations": [{"id": "itsPlayers"}]}})");
    for (int updates = 0; updates < 2; ++updates) {
        GameConfigurationWrapper& document = *update();
        EXPECT_EQ(document.country, "");
        ASSERT_EQ(document.events.size(), 1u);
        EXPECT_EQ(document.events[0]["id"], "theirs");
        EXPECT_TRUE(document.GetBundleById("itsGift"));
        EXPECT_TRUE(document.GetSegmentationDataById("itsPlayers"));
        EXPECT_GT(document.bundles.size(), 1u);
    }
    for (const char* last : {"", "{", "7", R"({"bundles": 7})", R"({"isBuiltIn": true, "events": []})"}) {
        Preferences::SetText("GameConfiguration", last);
        EXPECT_EQ(update()->events.size(), own) << last;
    }
}

// Players may have earned a gift before the new document came.
TEST_F(DocumentTest, NewDocumentKeepsGiftsButNothingThatIsForSale) {
    Use(R"({"bundles": [{"id": "gift"}, {"id": "changed"}, {"id": "sold", "productId": "product"}]})");
    Use(R"({"bundles": [{"id": "changed", "productId": "product"}]})");
    GameConfigurationWrapper& document = *Restart().GetGameConfiguration();
    EXPECT_TRUE(document.GetBundleById("gift"));
    EXPECT_EQ(document.GetBundleById("changed")->productId, "product");
    EXPECT_FALSE(document.GetBundleById("sold"));
}

TEST_F(DocumentTest, InvalidDocumentKeepsThePreviousOne) {
    Use(R"({"country": "PT"})");
    const struct {
        const char* text;
        const char* country;
        const char* logged;
    } cases[] = {
        {R"({"country": "ES"})", "PT", "core: missing; without it, no player fits a segmentation rule"},
        {R"({"country": "ES", "core": {}})", "PT", "there are no cities"},
        {R"({"country": "ES", "core": {}, "contentContainer": {"tileSets": []}})", "PT", "there are no cities"},
        {R"({"country": "ES", "core": {}, "contentContainer": {"cities": [{}]}})", "PT", "has no levels"},
        {R"({"country": "ES", "core": {}, "contentContainer": {"cities": [{"levelCount": 1, "gates": [{"levelNumber": 1}]}]}, "cityOverrider": [{}]})", "PT",
         "cityOverrider.0: the city 0 '' has no levels"},
        {R"({"country": "ES", "core": {}, "contentContainer": {"cities": [{"levelCount": 6, "gates": [{"levelNumber": 20}]}]}})", "PT",
         "gates.0.levelNumber: must be between 1 and 6, not 20"},
        {R"({"country": "ES", "core": {}, "contentContainer": {"cities": [
            {"levelCount": 20, "gates": [{"levelNumber": 20, "usedCollectablesAmount": -1}]}]}})", "PT",
         "must be between 0 and 300, not -1"},
        {R"({"country": "ES", "core": {}, "contentContainer": {"cities": [
            {"levelCount": 20, "gates": [{"levelNumber": 20, "usedCollectablesAmount": 55555}]}]}})", "PT",
         "must be between 0 and 300, not 55555"},
        {R"({"bundles": 7})", "PT", "bundles: number in place of array"},
        {"{", "PT", "failed to load json"},
        {"null", "", "null configuration"},
        {"", "", "null configuration"},
    };
    for (auto& [text, country, logged] : cases) {
        const int listener = Engine::Log::AddListener([&](auto&&...) { ASSERT_TRUE(config->GetGameConfiguration()) << text; });
        config->UpdateGameConfiguration(text);
        Engine::Log::RemoveListener(listener);
        EXPECT_EQ(config->GetGameConfiguration()->country, country) << text;
        EXPECT_NE(TakeLog().find(logged), std::string::npos) << text;
        config = &Restart();
        EXPECT_EQ(config->GetGameConfiguration()->country, country) << text;
    }
}

TEST_F(DocumentTest, FirstExperimentWithAValueWins) {
    Use(R"({"core": {"globalConfig": {"disableUnlockFirstLevel": true, "removeAdsDays": 9, "useAdOrientedUA": true}}})");
    config->GetExperimentConfiguration().UpdateContent(R"({"experiments": [
        null,
        {"experimentName": "003_ChooseTileset", "experimentGroup": "ControlGroup", "configurationDelta": {
            "startTileSetId": 7, "disableUnlockFirstLevel": false, "useAdOrientedUA": false, "freeGoldAdProductId": "",
            "booster": {"showHLAdsWhenUseUp": false, "showFLAdsFTUEMinLevel": 3}}},
        {"experimentName": "006_BundlePurchasing", "experimentGroup": "B", "configurationDelta": {
            "disableUnlockFirstLevel": true, "removeAdsDays": 3, "freeGoldAdProductId": "gold",
            "booster": {"showHLAdsWhenUseUp": true}}}]})");

    EXPECT_EQ(config->GetConfigValue(&ConfigurationDelta::disableUnlockFirstLevel), false);
    EXPECT_EQ(config->GetConfigValue(&ConfigurationDelta::removeAdsDays), 3);
    EXPECT_EQ(config->GetConfigValue(&ConfigurationDelta::freeGoldAdProductId), "gold");
    EXPECT_EQ(config->GetConfigValue(&ConfigurationDelta::useAdOrientedUA, IsTrue()), true);
    EXPECT_EQ(config->GetConfigValue(&ConfigurationDelta::catalogPurgeVersion), std::nullopt);
    using Booster = ConfigurationDelta::Booster;
    EXPECT_EQ(config->GetConfigValue(ValueOf(&ConfigurationDelta::booster, &Booster::showFLAdsFTUEMinLevel)), 3);
    EXPECT_EQ(config->GetConfigValue(ValueOf(&ConfigurationDelta::booster, &Booster::showHLAdsWhenUseUp), IsTrue()), true);

    const ExperimentConfiguration& experiments = config->GetExperimentConfiguration();
    EXPECT_FALSE(experiments.HasChooseTileSetExperiment());
    EXPECT_EQ(experiments.GetExperimentalTileSet(), 7);
    EXPECT_TRUE(experiments.HasBundlePurchasingExperiment());
    EXPECT_EQ(experiments.GetExperimentsAnalyticsString(), "003_ChooseTileset:ControlGroup,006_BundlePurchasing:B");
}

TEST_F(DocumentTest, ExperimentGroupsDifferFromEachOther) {
    for (const auto& plan : Services::BackendContent::Get().experiments) {
        std::set<int> pauses;
        for (const auto& group : plan.groups) {
            const ExperimentConfigurationWrapper running{{{plan.experimentName, group.experimentGroup, group.configurationDelta}}};
            config->GetExperimentConfiguration().UpdateContent(Engine::ToJson(running).dump());
            pauses.insert(config->GetUI().GetFreeGoldAdTimeoutMinutes());
        }
        EXPECT_EQ(pauses.size(), plan.groups.size()) << plan.experimentName;
    }
}

}  // namespace Corvex
