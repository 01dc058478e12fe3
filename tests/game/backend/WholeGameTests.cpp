#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/World.h"
#include "game/Play.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/settings/PreferenceStoreExtension.h"
#include "game/state/storage/EncryptedJsonFileStorage.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "services/Services.h"

namespace Corvex {

// Tests the whole game without a network, from the hub to the built-in backend.
class WholeGameTest : public testing::Test {
protected:
    WholeGameTest() {
        Engine::Clock::Stop();
        Services::Install();
        Start();
    }
    ~WholeGameTest() override {
        BackendTroubles::Get() = {};
        Engine::World::Reset();
    }

    void Start() {
        Engine::World::Reset();
        DataFramework::GetInstance()->Init();
        loader = DataFramework::Get<GameConfigLoader>();
        ASSERT_TRUE(StepUntil([&] { return loader->GetServerConfigurationsReceived(); }));
    }
    CloudSync::Result Sync() {
        bool isFree = false;   // true once no other sync is running
        GetPlayer().StartRoutine(GetPlayer().GetCloudSync().WaitForSyncs([&] { isFree = true; }));
        StepUntil([&] { return isFree; });
        std::optional<CloudSync::Result> result;
        GetPlayer().GetCloudSync().SyncProgress([&](CloudSync::Result its) { result = its; });
        StepUntil([&] { return result.has_value(); });
        return result.value();
    }

    static bool StepUntil(const std::function<bool()>& condition) { return Play::Happens(condition, 6); }

    Engine::Handle<GameConfigLoader> loader;
};

TEST_F(WholeGameTest, ConfigurationIsLoadedFromTheBackend) {
    GameConfigBehaviour& config = *DataFramework::Get<GameConfigBehaviour>();
    EXPECT_TRUE(config.GetExperimentConfiguration().HasExperiments());
    EXPECT_GT(config.GetTileSetEventConfiguration().GetTileSetCount(), 0);
    EXPECT_FALSE(config.GetLocalNotificationConfiguration().GenerateLocalNotifications().empty());
    EXPECT_FALSE(config.GetGameConfiguration()->myLinkedCognitoId.empty());
    EXPECT_EQ(loader->GetStatus(), GameConfigLoader::VersionStatus::Running);

    BackendTroubles::Get().isUnderMaintenance = true;
    bool isOver = false;
    loader->TryToGetConfiguration([&](bool) { isOver = true; });
    StepUntil([&] { return isOver; });
    EXPECT_EQ(loader->GetStatus(), GameConfigLoader::VersionStatus::Maintenance);
}

TEST_F(WholeGameTest, LostSaveGameIsRestoredFromTheBackend) {
    GetPlayer().GetProgress().SetMaxLevel(5);
    GetPlayer().GetProgress().GetLevel({0, 3}).SetStarCount(3);
    EXPECT_EQ(Sync(), CloudSync::Result::Success);

    Engine::World::Reset();
    EncryptedJsonFileStorage::Clear();
    Engine::Preferences::DeleteAll();
    Extension::PreferenceStoreExtension::DeleteBackup();
    Start();
    EXPECT_EQ(GetPlayer().GetProgress().GetMaxLevel(), 0);
    EXPECT_EQ(Sync(), CloudSync::Result::Success);
    EXPECT_EQ(GetPlayer().GetProgress().GetMaxLevel(), 5);
    EXPECT_EQ(GetPlayer().GetProgress().GetLevel({0, 3}).GetStarCount(), 3);
}

}  // namespace Corvex
