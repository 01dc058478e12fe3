#include "game/foundation/settings/Setting.h"

#include <gmock/gmock.h>

#include "game/foundation/settings/SettingTimestamp.h"
#include "game/foundation/settings/SettingsDict.h"
#include "game/foundation/settings/SettingsGenericList.h"
#include "game/foundation/settings/SettingsList.h"
#include "game/state/StateTest.h"

namespace Corvex {
namespace {

using Engine::Json;

struct Level : IndexedSetting {
    Level() {
        AddSyncedSetting(score, "maxScore");
        AddSetting(losses);
    }
    Setting<int> score{"maxscore", -1};
    Setting<int> losses{"loses", 0};
};

struct City : IndexedSetting {
    City() { AddSyncedSetting(levels, "levels"); }
    SettingsList<Level> levels{"level"};
};

struct Progress : Setting<> {
    explicit Progress(const std::string& name = "") {
        AddSyncedSetting(worlds, "worlds");
        AddSyncedSettings(counts, sound);
        AddSettings(tutorials);
        SetName(name);   // the name also applies to children that were added before
    }
    SettingsList<City> worlds{"world"};
    SettingsDict<Setting<int>> counts{"counts"};
    Setting<bool> sound{"sound", true};
    SettingsGenericList<std::string> tutorials{"tutorials"};
};

class SettingTest : public StateTest {};

template <class T>
std::string LoadText(T initial, const std::string& text) {
    Setting<T> leaf(initial);
    leaf.LoadFromDictionary({{"", text}});
    return leaf.ValueString();
}

}  // namespace

TEST_F(SettingTest, ValuesAreWrittenAndReadAsText) {
    EXPECT_EQ(Setting<float>(0.1f).ValueString(), "0.1");
    EXPECT_EQ(Setting<float>(1e7f).ValueString(), "1E+07");
    EXPECT_EQ(Setting<float>(0.00001f).ValueString(), "1E-05");
    EXPECT_EQ(Setting<double>(1.0 / 3).ValueString(), "0.333333333333333");
    EXPECT_EQ(Setting<int>(-1).ValueString(), "-1");

    EXPECT_EQ(LoadText(7, " +42 "), "42");
    EXPECT_EQ(LoadText(false, " tRue"), "True");
    EXPECT_EQ(LoadText(0.0, "1e-3"), "0.001");
    EXPECT_EQ(TakeLog(), "");

    for (const char* broken : {"abc", "", "4 2", "3000000000", "2.5"}) {
        EXPECT_EQ(LoadText(7, broken), "7");
        EXPECT_NE(TakeLog().find("SettingCannotBeLoaded]:[logMessage:Exception: "), std::string::npos) << broken;
    }
}

TEST_F(SettingTest, ForgottenSettingsAreReported) {
    Setting<int> forgotten("wins", 0);
    forgotten.SetValue(1);
    EXPECT_NE(TakeLog().find("wins is never saved"), std::string::npos);
}

TEST_F(SettingTest, JsonValuesAreConvertedToTheTypeOfTheSetting) {
    const auto load = [](auto leaf, const Json& value) {
        Setting<decltype(leaf)> setting(leaf);
        setting.SetFromJsonData(value);
        return setting.GetValue();
    };
    EXPECT_EQ(load(0, 2.5), 2);
    EXPECT_EQ(load(0, 3.5), 4);
    EXPECT_EQ(load(0, true), 1);
    EXPECT_EQ(load(false, -3), true);
    EXPECT_EQ(load(std::string(), 12), "12");
    EXPECT_EQ(load(std::int64_t(0), 3'000'000'000), 3'000'000'000);
    EXPECT_EQ(TakeLog(), "");
    EXPECT_EQ(load(5, 3'000'000'000), 5);
    EXPECT_EQ(load(std::int64_t(5), 9.3e18), 5);
    EXPECT_NE(TakeLog(), "");
    EXPECT_THROW(load(5, nullptr), Engine::JsonError);
}

TEST_F(SettingTest, OnlyRealChangesAreReportedToTheRoot) {
    Progress progress("player");
    std::vector<std::string> heard;
    progress.changed.Add(
        [&](Setting<>& leaf) { heard.push_back(leaf.GetStringIdentifier() + "=" + leaf.ValueString()); });

    progress.sound.SetValue(true);
    EXPECT_TRUE(heard.empty());
    progress.sound.SetValue(false);
    EXPECT_TRUE(progress.IsModified());
    progress.Reset();
    EXPECT_FALSE(progress.IsModified());
    EXPECT_EQ(heard, (std::vector<std::string>{"player.sound=False", "player.sound=True"}));

    heard.clear();
    Level& level = progress.worlds[0].levels[1];
    level.score.SetValue(9);
    EXPECT_THAT(heard, testing::Contains("player.world.0.level.1.maxscore=9"));
    EXPECT_TRUE(level.IsPersistent() && progress.worlds[0].IsPersistent());
    EXPECT_FALSE(progress.worlds[0].levels[0].IsPersistent());

    progress.Reset();
    heard.clear();
    level.score.SetValue(10);   // the level was removed from the tree, but can still be used
    EXPECT_TRUE(heard.empty());
}

TEST_F(SettingTest, SettingsAreWrittenAsJsonForTheDeviceAndTheBackend) {
    Progress progress;
    EXPECT_EQ(progress.GetJsonData().dump(), "{}");
    EXPECT_EQ(progress.GetJsonDataLocally().dump(), "{}");

    progress.worlds[0].levels[2].score.SetValue(1200);
    progress.worlds[0].levels[2].losses.SetValue(1);
    progress.counts["bomb"].SetValue(3);
    progress.counts["bomb"].SetValue(0);
    progress.tutorials.SetFromList({"a"});
    EXPECT_EQ(progress.GetJsonData().dump(),
              R"({"worlds":{"0":{"levels":{"2":{"maxScore":1200},"_pE":2}},"_pE":0},"counts":{"_pE":"[\"bomb\"]"}})");
    EXPECT_EQ(progress.GetJsonDataLocally().dump(),
              R"({"world":{"0":{"level":{"2":{"maxscore":1200,"loses":1,"_pE":true}},"_pE":true}},)"
              R"("counts":{"bomb":0},"tutorials":"[\"a\"]"})");
}

TEST_F(SettingTest, SettingsAreReadFromJsonOfTheDeviceAndTheBackend) {
    Progress sent;
    sent.worlds[1].levels[1].score.SetValue(7);
    sent.worlds[1].levels[1].losses.SetValue(2);
    sent.counts["7"].SetValue(5);
    sent.sound.SetValue(false);

    Progress local;
    local.worlds[3].levels[0].score.SetValue(1);
    local.SetFromJsonDataLocally(sent.GetJsonDataLocally());
    EXPECT_EQ(local.GetJsonDataLocally(), sent.GetJsonDataLocally());
    EXPECT_EQ(local.worlds.GetCount(), 2);
    EXPECT_EQ(local.worlds[1].GetIndex(), 1);
    EXPECT_EQ(&local.counts[7], &local.counts["7"]);

    Progress cloud;
    cloud.tutorials.SetFromList({"kept"});
    cloud.worlds[3].levels[0].score.SetValue(1);
    cloud.SetFromJsonData(sent.GetJsonData());
    EXPECT_EQ(cloud.worlds[1].levels[1].score.GetValue(), 7);
    EXPECT_EQ(cloud.worlds[1].levels[1].losses.GetValue(), 0);
    EXPECT_TRUE(cloud.worlds[1].levels[0].IsPersistent());
    EXPECT_EQ(cloud.worlds[3].levels.GetCount(), 0);
    EXPECT_EQ(cloud.tutorials.GetList().size(), 1u);
    EXPECT_FALSE(cloud.sound.GetValue());
    cloud.SetFromJsonData(Json::object());
    EXPECT_TRUE(cloud.sound.GetValue());
    EXPECT_EQ(TakeLog(), "");
}

// Players can win levels in the Lantern Festival for months, and all of them are in one list.
TEST_F(SettingTest, ListCanHaveThousandsOfEntries) {
    constexpr int last = 4999;
    Progress sent, cloud, local;
    sent.worlds[0].levels[last].score.SetValue(7);
    cloud.SetFromJsonData(sent.GetJsonData());
    local.SetFromJsonDataLocally(sent.GetJsonDataLocally());
    for (Progress* copy : {&cloud, &local}) EXPECT_EQ(copy->worlds[0].levels[last].score.GetValue(), 7);
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(SettingTest, InvalidJsonValuesAreSkippedAndLogged) {
    Progress progress;
    progress.SetFromJsonDataLocally(Json::parse(
        R"({"world":{"0":{"level":{"x":{},"-1":{},"99999":{},"1":{"maxscore":[],"loses":4}}}},"counts":{"a":null,"b":2},)"
        R"("tutorials":"[\"cut","sound":false,"unknown":1})"));
    EXPECT_EQ(progress.worlds[0].levels[1].losses.GetValue(), 4);
    EXPECT_EQ(progress.worlds[0].levels[1].score.GetValue(), -1);
    EXPECT_EQ(progress.counts["b"].GetValue(), 2);
    EXPECT_TRUE(progress.tutorials.GetList().empty());
    EXPECT_FALSE(progress.sound.GetValue());
    const std::string log = TakeLog();
    EXPECT_EQ(std::ranges::count(log, '\n'), 6);

    SettingsGenericList<int> numbers("numbers");
    numbers.SetFromJsonData(std::string(200'000, '[') + std::string(200'000, ']'));
    EXPECT_TRUE(numbers.GetList().empty());
}

TEST_F(SettingTest, DuplicateNamesAreLogged) {
    Progress one, two;
    one.sound.SetValue(false);
    two.sound.SetValue(false);
    EXPECT_EQ(Setting<>::MergeSettingsToJsonDataLocally({&one, &two}).dump(), R"({"sound":false})");
    EXPECT_NE(TakeLog().find("Duplicate JSON key in Setting: sound"), std::string::npos);
}

TEST_F(SettingTest, TimestampIsStoredInMilliseconds) {
    Engine::Clock::Stop(Engine::UtcTime(std::chrono::seconds(10)));
    SettingTimestamp timestamp("at", Engine::UtcTime(std::chrono::microseconds(1'000'999)));
    EXPECT_EQ(timestamp.GetValue(), 1000);
    EXPECT_EQ(timestamp.GetSecondsSince(), 9);
    timestamp.SetSecondsLeft(5);
    EXPECT_EQ(timestamp.GetValue(), 15000);
    EXPECT_EQ(timestamp.GetSecondsLeft(std::chrono::minutes(1)), 5);
}

}  // namespace Corvex
