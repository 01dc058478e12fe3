#include "game/foundation/settings/PreferenceStoreExtension.h"

#include "game/foundation/settings/SettingsDict.h"
#include "game/foundation/settings/SettingsList.h"
#include "game/state/StateTest.h"

namespace Corvex {
namespace {

using Engine::Files;
using Engine::Preferences;
using Extension::PreferenceStoreExtension;

struct Level : IndexedSetting {
    Level() { AddSyncedSetting(score); }
    Setting<int> score{"score", -1};
};

struct Progress : Setting<> {
    Progress() { AddSyncedSettings(levels, counts, gold); }
    SettingsList<Level> levels{"level"};
    SettingsDict<Setting<int>> counts{"counts"};
    Setting<int> gold{"gold", 5};
};

class PreferenceStoreExtensionTest : public StateTest {};

}  // namespace

TEST_F(PreferenceStoreExtensionTest, SettingsAreRestoredFromTheirSavedChanges) {
    SettingTexts changes;
    Progress saved;
    saved.changed.Add([&](Setting<>& leaf) { changes[leaf.GetStringIdentifier()] = leaf.ValueString(); });
    saved.levels[2].score.SetValue(7);
    saved.counts["bomb"].SetValue(3);
    PreferenceStoreExtension::SaveToPrefs(changes, 0);

    Preferences::Close();
    Progress loaded;
    loaded.LoadFromPrefs();
    EXPECT_EQ(loaded.GetJsonDataLocally(), saved.GetJsonDataLocally());
    EXPECT_EQ(loaded.levels.GetCount(), 3);
    EXPECT_EQ(loaded.gold.GetValue(), 5);
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(PreferenceStoreExtensionTest, UnreadableListCountsAsEmpty) {
    Preferences::Change({{"level.listIndices", "[0,"}, {"counts.dictKeys", "3"}, {"gold", "9"}});
    Progress progress;
    progress.LoadFromPrefs();
    EXPECT_EQ(progress.gold.GetValue(), 9);
    EXPECT_EQ(progress.levels.GetCount(), 0);
    EXPECT_FALSE(progress.counts.IsModified());
    const std::string log = TakeLog();
    EXPECT_EQ(std::ranges::count(log, '\n'), 2);
}

TEST_F(PreferenceStoreExtensionTest, LostPreferencesAreRestoredFromTheBackup) {
    PreferenceStoreExtension::SaveToPrefs({{"gold", "1"}}, 0);
    PreferenceStoreExtension::WaitForBackup();
    EXPECT_FALSE(PreferenceStoreExtension::HasBackup());
    EXPECT_FALSE(PreferenceStoreExtension::LoadBackupIntoPrefs());

    Files::Write(folder / "backup.json", R"({"gold":"2","maxLevel":"3"})");   // a backup from an earlier start
    for (int gold = 0; gold <= 50; ++gold) PreferenceStoreExtension::SaveToPrefs({{"gold", std::to_string(gold)}}, 1);
    PreferenceStoreExtension::WaitForBackup();
    EXPECT_EQ(Files::Read(folder / "backup.json"), R"({"gold":"50","maxLevel":"3"})");

    Preferences::DeleteAll();
    Preferences::SetText("gold", "51");
    EXPECT_TRUE(PreferenceStoreExtension::LoadBackupIntoPrefs());
    EXPECT_EQ(Preferences::GetText("maxLevel"), "3");
    EXPECT_EQ(Preferences::GetText("gold"), "51");
    EXPECT_FALSE(PreferenceStoreExtension::LoadBackupIntoPrefs());
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(PreferenceStoreExtensionTest, DamagedBackupIsSetAside) {
    Files::Write(folder / "backup.json", R"({"gold":"2","maxL)");
    EXPECT_FALSE(PreferenceStoreExtension::LoadBackupIntoPrefs());
    const std::string log = TakeLog();
    EXPECT_NE(
        log.find("BackupException]:[logMessage:Failed to process backup]:[logDetails:HasBackup: True, Exception: "),
        std::string::npos);
    EXPECT_NE(log.find("set aside as"), std::string::npos);
    EXPECT_FALSE(PreferenceStoreExtension::HasBackup());
}

}  // namespace Corvex
