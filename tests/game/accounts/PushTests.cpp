#include "game/accounts/push/AWSSimpleNotification.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/backend/ClientTest.h"

namespace Corvex {

class PushTest : public ClientTest {
protected:
    PushTest() {
        hub->StartRoutine(hub->Start());
        for (int i = 0; i < 2; ++i) Step();
        FetchConfiguration();
    }

    std::vector<std::string> TakeTokens() {   // that the backend was told
        for (int i = 0; i < 3; ++i) Step();
        std::vector<std::string> tokens;
        for (const Call& call : std::exchange(calls, {})) {
            if (const Json parameters = call.Read(); parameters.contains("token")) tokens.push_back(parameters["token"].get<std::string>());
        }
        return tokens;
    }

    std::string& token = DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->fullToken;
};

TEST_F(PushTest, TheBackendMayWriteToWhoHasComeFarEnough) {
    UserSettings& settings = hub->GetSettings();
    settings.SetPushPermissionLevelReached(false);
    token = "app:phone";
    const auto start = [this] { return Engine::Handle(&hub->GetObject().AddComponent<AWSSimpleNotification>()); };
    const auto first = start();
    EXPECT_TRUE(TakeTokens().empty());

    settings.SetNotificationsEnabled(false);
    first->RegisterAfterLevel({0, 4});
    EXPECT_TRUE(TakeTokens().empty());
    settings.SetNotificationsEnabled(true);
    first->RegisterAfterLevel({0, 4});
    first->RegisterAfterLevel({0, 5});
    EXPECT_EQ(TakeTokens(), std::vector<std::string>{"app:phone"});

    token.clear();
    start();
    EXPECT_TRUE(TakeTokens().empty());
    token = "app:new";   // takes its time
    EXPECT_EQ(TakeTokens(), std::vector<std::string>{"app:new"});
}

}  // namespace Corvex
