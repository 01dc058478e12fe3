#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/BackendTroubles.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigLoader.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/ManagersToCome.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "services/Services.h"

namespace Corvex {

// The game as it is played without a network, from the hub to the backend within the program.
class WholeGameTest : public testing::Test {
protected:
    WholeGameTest() {
        Services::Install();
        DataFramework::GetInstance()->Init();
    }
    ~WholeGameTest() override { Engine::World::Reset(); }

    template <class Condition>
    static bool StepUntil(const Condition& condition) {
        for (int i = 0; i < 300 && !condition(); ++i) Engine::World::Get().Step(0.02);
        return condition();
    }
};

TEST_F(WholeGameTest, FetchesItsConfigurationAndSyncsThePlayer) {
    GameConfigBehaviour& config = *DataFramework::Get<GameConfigBehaviour>();
    ASSERT_TRUE(StepUntil([&] { return config.GetConfigLoader()->GetServerConfigurationsReceived(); }));
    EXPECT_TRUE(config.GetExperimentConfiguration().HasExperiments());
    EXPECT_GT(config.GetTileSetEventConfiguration().GetTileSetCount(), 0);
    EXPECT_FALSE(config.GetLocalNotificationConfiguration().GenerateLocalNotifications().empty());
    EXPECT_FALSE(config.GetGameConfiguration()->myLinkedCognitoId.empty());

    std::optional<CloudSync::Result> result;
    DataFramework::Get<UserDataBehaviour>()->GetCloudSync().SyncProgress([&](CloudSync::Result its) { result = its; });
    ASSERT_TRUE(StepUntil([&] { return result.has_value(); }));
    EXPECT_EQ(result, CloudSync::Result::Success);
}

}  // namespace Corvex
