#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

#include <signal.h>
#include <sys/wait.h>

#include "engine/core/Random.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "game/FullDisk.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/settings/PreferenceStoreExtension.h"
#include "game/state/PlayerTest.h"
#include "game/state/storage/EncryptedJsonFileStorage.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {
namespace {

namespace fs = std::filesystem;

using Engine::Files;
using Engine::Preferences;

constexpr auto file = ProgressSaveMethod::EncryptedJsonFile;
constexpr auto prefs = ProgressSaveMethod::KeyValueStore;

class UserDataBehaviourTest : public PlayerTest {
protected:
    void StartAgain(ProgressSaveMethod method) {
        EncryptedJsonFileStorage::Wait();
        Extension::PreferenceStoreExtension::WaitForBackup();
        Preferences::Close();
        MakeHub();
        GetConfiguration().progressSaveMethod = method;
        hub->StartRoutine(hub->Start());
        Step();
        Step();
        EXPECT_TRUE(hub->IsInitialized());
    }
    void Play(int level) {
        GetProgress().SetMaxLevel(level);
        GetProgress().SetMaxEngagedLevel(level);
        GetLevel(0, level - 1).Won(100 * level, 1, level, false);
        hub->GetConsumables().SetGold(level);
        Step();
    }
    void ExpectLevel(int level) {
        EXPECT_EQ(GetProgress().GetMaxLevel(), level);
        EXPECT_EQ(GetLevel(0, level - 1).GetMaxScore(), 100 * level);
        EXPECT_EQ(hub->GetConsumables().GetGold(), level);
    }
    std::string GetLastUsed() { return Preferences::GetText("LastUsedProgressSaveMethod"); }
};

// The test is split into parts that run in parallel, because it mostly waits.
class KilledPlayerTest : public UserDataBehaviourTest, public testing::WithParamInterface<int> {};
INSTANTIATE_TEST_SUITE_P(Parts, KilledPlayerTest, testing::Range(0, 4));

}  // namespace

TEST_F(UserDataBehaviourTest, SavedGameMovesBetweenFileAndPreferences) {
    StartAgain(prefs);
    hub->GetSettings().GetProfile().SetUserName("Ada");
    Play(1);
    EXPECT_EQ(GetLastUsed(), "PreferenceStore");
    StartAgain(file);
    ExpectLevel(1);
    Play(2);
    EncryptedJsonFileStorage::Wait();
    EXPECT_EQ(GetLastUsed(), "EncryptedJsonFile");
    StartAgain(file);
    ExpectLevel(2);

    // Levels that were reset must not return when the game uses the preference store again.
    GetProgress().GetWorld(0).Reset();
    Play(1);
    GetConfiguration().progressSaveMethod = prefs;
    Play(1);
    Step();
    hub->GetConsumables().SetShell(3);
    Step();
    StartAgain(prefs);
    ExpectLevel(1);
    EXPECT_EQ(GetLevel(0, 1).GetMaxScore(), -1);
    EXPECT_EQ(hub->GetSettings().GetProfile().GetUserName(), "Ada");
    EXPECT_EQ(hub->GetConsumables().GetShell(), 3);
    EXPECT_EQ(GetLastUsed(), "PreferenceStore");
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(UserDataBehaviourTest, ChangesWhileLoadingAreSaved) {
    Preferences::Change(
        {{"setting.profileName", "Ada"}, {"maxLevel", "1"}, {"LastUsedProgressSaveMethod", "preferencestore"}});
    StartAgain(prefs);
    EXPECT_EQ(hub->GetSettings().GetProfile().GetUserName(), "Ada");
    EXPECT_EQ(Preferences::GetText("setting.profile.areSettingsTransitioned"), "True");
    hub->GetSettings().GetProfile().SetUserName("Bea");
    Step();
    StartAgain(prefs);
    EXPECT_EQ(hub->GetSettings().GetProfile().GetUserName(), "Bea");
}

TEST_F(UserDataBehaviourTest, EventIdsContinueAfterARestart) {
    StartAgain(file);
    const std::int64_t id = hub->GetAndIncreaseEventVNId();
    StartAgain(file);
    EXPECT_EQ(hub->GetAndIncreaseEventVNId(), id + 1);
}

// The phone may end the game while a curtain closes in front of the level.
TEST_F(UserDataBehaviourTest, BoostersReturnIfTheGameEndsBeforeTheirLevelStarts) {
    const auto countBombsAfterRestart = [this](bool hasLevelStarted) {
        StartAgain(file);
        UserConsumables& goods = hub->GetConsumables();
        goods.GetGoodSetting(GoodType::BoostBombs)->SetValue(3);
        goods.TakeBoostersIntoLevel({{GoodType::BoostBombs, 1}});
        if (hasLevelStarted) goods.HandleLevelStart(/*hasUnlimitedHearts=*/true);
        hub->SaveNow();
        StartAgain(file);
        StartAgain(file);   // the next start mustn't give them back again
        return hub->GetConsumables().GetGoodSetting(GoodType::BoostBombs)->GetValue();
    };
    EXPECT_EQ(countBombsAfterRestart(/*hasLevelStarted=*/false), 3);
    EXPECT_EQ(countBombsAfterRestart(/*hasLevelStarted=*/true), 2);
}

TEST_F(UserDataBehaviourTest, RequiredUpdateStaysRequiredWithoutANetwork) {
    using Engine::Platform;
    Preferences::Change(
        {{"setting.updateRequired", "True"}, {"maxLevel", "1"}, {"LastUsedProgressSaveMethod", "preferencestore"}});
    Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    StartAgain(prefs);
    Step();
    EXPECT_EQ(DataFramework::Get<GameConfigLoader>()->GetStatus(),
              GameConfigLoader::VersionStatus::Deprecated);
    Platform::SetNetworkReachability({});
}

TEST_F(UserDataBehaviourTest, UpdateFromOldVersionsResetsTheTileSet) {
    constexpr std::pair<const char*, int> cases[] = {{"14.2.9", 0}, {"14.3.0", 3}, {"14.2", 3}};
    for (const auto& [version, tileSet] : cases) {
        Preferences::Change({{"setting.selectedTileSetId", "3"},
                             {"maxLevel", "1"},
                             {"Version", version},
                             {"LastUsedProgressSaveMethod", "preferencestore"}});
        StartAgain(prefs);
        Step();
        EXPECT_EQ(hub->GetSettings().GetSelectedTileSetId(), tileSet) << version;
    }
}

TEST_F(UserDataBehaviourTest, FileIsWrittenAtMostTwiceASecond) {
    StartAgain(file);
    const auto getSaved = [] {
        struct : Setting<> {
            void Load() {
                AddSetting(gold);
                EncryptedJsonFileStorage::Load({this});
            }
            Setting<int> gold{"gold", 0};
        } saved;
        saved.Load();
        return saved.gold.GetValue();
    };
    UserConsumables& consumables = hub->GetConsumables();
    consumables.SetGold(1);
    Step();
    EXPECT_EQ(getSaved(), 1);
    consumables.SetGold(2);
    Step(0.1);
    EXPECT_EQ(getSaved(), 1);
    Step(0.5);
    EXPECT_EQ(getSaved(), 2);
    consumables.SetGold(3);
    Engine::World::Get().SetFocus(false);
    EXPECT_EQ(getSaved(), 3);
    consumables.SetGold(4);
    Engine::World::Get().Quit();
    EXPECT_EQ(getSaved(), 4);
}

TEST_F(UserDataBehaviourTest, BeginnersDoNotGetAnOlderSavedGame) {
    StartAgain(file);
    hub->GetConsumables().SetGold(1);
    Step();
    StartAgain(file);
    GetConfiguration().progressSaveMethod = prefs;
    hub->GetConsumables().SetGold(2);
    Step();
    StartAgain(prefs);
    EXPECT_EQ(hub->GetConsumables().GetGold(), 2);
}

// Damages the saved game after three levels. The next start must restore most of it, and the game must continue from there.
TEST_F(UserDataBehaviourTest, DamagedSavedGameIsRestored) {
    const auto cut = [](const fs::path& path) { fs::resize_file(path, fs::file_size(path) / 2); };
    const auto empty = [](const fs::path& path) { fs::resize_file(path, 0); };
    const auto garble = [](const fs::path& path) { Files::Write(path, "garbage that was never written by anyone"); };
    const auto remove = [](const fs::path& path) { fs::remove(path); };
    const auto flipBit = [](const fs::path& path) {
        std::string bytes = Files::Read(path).value();
        bytes[bytes.size() / 2] ^= 1;
        Files::Write(path, bytes);
    };
    const auto makeUnreadable = [](const fs::path& path) {
        fs::remove(path);
        fs::create_directory(path);
    };
    const struct {
        ProgressSaveMethod method;
        const char* damage;
        std::function<void(const fs::path&)> apply;
        int level;   // the level that must be restored
    } cases[] = {
        {file, "cut", cut, 2},
        {file, "emptied", empty, 2},
        {file, "garbled", garble, 2},
        {file, "one bit", flipBit, 2},
        {file, "missing", remove, 2},
        {file, "unreadable", makeUnreadable, 2},
        {prefs, "cut", cut, 3},
        {prefs, "emptied", empty, 3},
        {prefs, "garbled", garble, 3},
        {prefs, "missing", remove, 3},
        {prefs, "unreadable", makeUnreadable, 3},
    };
    for (auto& [method, damage, apply, level] : cases) {
        SCOPED_TRACE(fmt::format("{} {}", method == file ? "data.json" : "preferences.db", damage));
        Extension::PreferenceStoreExtension::WaitForBackup();
        Preferences::Close();
        fs::remove_all(folder);
        StartAgain(method);
        for (int each = 1; each <= 3; ++each) {
            Play(each);
            hub->SaveNow();
        }
        Preferences::Close();
        if (method == prefs) {
            for (const char* companion : {"-wal", "-shm"}) {
                fs::remove(folder / (std::string("preferences.db") + companion));
            }
        }
        apply(folder / (method == file ? "data.json" : "preferences.db"));

        StartAgain(method);
        ExpectLevel(level);
        Play(4);
        hub->SaveNow();
        StartAgain(method);
        ExpectLevel(4);
        TakeLog();
    }
}

TEST_F(UserDataBehaviourTest, InvalidSavedStateDoesNotBlockTheGame) {
    StartAgain(file);
    Play(4);
    std::string odd = GetProgress().GetJsonDataLocally().dump();
    const std::string hitList = R"("collection":{)";
    ASSERT_NE(odd.find(hitList), odd.npos) << odd;
    odd.insert(odd.find(hitList) + hitList.size(), R"("fixedHitList":99,)");
    GetProgress().SetFromJsonDataLocally(Engine::Json::parse(odd));
    hub->SaveNow();
    StartAgain(file);
    ExpectLevel(4);
    TakeLog();
}

TEST_F(UserDataBehaviourTest, GameContinuesOnAFullDisk) {
    struct Dialogs : ConflictDialogs {
        explicit Dialogs(int& messages) : messages(messages) {}
        void ShowMessage(const std::string&, const std::string&) override { ++messages; }
        int& messages;
    };
    for (const auto method : {file, prefs}) {
        SCOPED_TRACE(method == file ? "data.json" : "preferences.db");
        fs::remove_all(folder);
        StartAgain(method);
        Play(3);
        hub->SaveNow();

        std::optional<FullDisk> full(std::in_place);
        StartAgain(method);
        int messages = 0;
        hub->GetCloudSync().dialogs = std::make_unique<Dialogs>(messages);
        hub->SetFinishedStartup(true);
        ExpectLevel(3);
        Play(4);
        hub->SaveNow();
        for (int second = 0; second < 30; ++second) Step(1);
        EXPECT_EQ(messages, 1);

        full.reset();
        for (int second = 0; second < 10; ++second) Step(1);
        EncryptedJsonFileStorage::Wait();
        StartAgain(method);
        ExpectLevel(4);
        TakeLog();
    }
}

// The game runs in a child process. In each frame, it changes values in two setting trees that must stay in sync, and
// sometimes it switches between file and preferences. It reports each number that was surely saved, and is killed at a
// random time. This process must have no threads, because they would be missing after fork().
TEST_P(KilledPlayerTest, KilledGameLosesNothingThatWasSaved) {
    Engine::Clock::Resume();
    const auto play = [&](int tell) {
        std::mt19937 chance(std::random_device{}());
        StartAgain(chance() % 2 ? file : prefs);
        while (true) {
            const int number = hub->GetConsumables().GetShell() + 1;
            GetProgress().SetMaxLevel(number < 500 ? 0 : 1);
            GetProgress().SetMaxEngagedLevel(1);
            GetProgress().GetTileSet(number % 50).SetCount(number);
            hub->GetConsumables().SetShell(number);
            if (chance() % 20 == 0) GetConfiguration().progressSaveMethod = chance() % 2 ? file : prefs;
            Step(chance() % 3 ? 0.02 : 0.5);
            if (chance() % 4) continue;
            hub->SaveNow();
            if (write(tell, &number, sizeof(number)) != sizeof(number)) _exit(1);
        }
    };
    const auto look = [&](int tell) {
        StartAgain(prefs);
        const int number = hub->GetConsumables().GetShell();
        const int found = GetProgress().GetTileSet(number % 50).GetCount() == number ? number : -1;
        if (write(tell, &found, sizeof(found)) != sizeof(found)) _exit(1);
    };
    int longestLife = 25000;   // in microseconds
    // Runs `act` in a child process, and returns the last number that the child reports.
    const auto listen = [&](const auto& act, bool isKilled) {
        int ends[2];
        EXPECT_EQ(pipe(ends), 0);
        const pid_t child = fork();
        if (child == 0) {
            act(ends[1]);
            _exit(0);
        }
        close(ends[1]);
        if (isKilled) {
            usleep(Engine::Random::Range(2000, longestLife));
            kill(child, SIGKILL);
        }
        int last = 0;
        for (int number; read(ends[0], &number, sizeof(number)) == sizeof(number);) last = number;
        close(ends[0]);
        waitpid(child, nullptr, 0);
        return last;
    };

    Preferences::Close();
    int saved = 0;
    for (int round = 0; round < 75; ++round) {
        saved = std::max(saved, listen(play, true));
        if (saved == 0) longestLife += 50000;   // this machine is slow: give the next game more time to save
        const int found = listen(look, false);
        ASSERT_GE(found, saved) << round;
        saved = found;
    }
    EXPECT_GT(saved, 0);
}

}  // namespace Corvex
