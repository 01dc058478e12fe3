#include "engine/platform/Preferences.h"
#include "game/backend/ClientTest.h"
#include "game/backend/OnlineLogger.h"

namespace Corvex {

class OnlineLoggerTest : public ClientTest {
protected:
    OnlineLogger& MakeLogger() { return hub->GetObject().AddComponent<OnlineLogger>(); }

    std::vector<std::string> TakeSent() {
        std::vector<std::string> messages;
        for (const Call& call : std::exchange(calls, {})) messages.push_back(call.Read()["log"]["message"]);
        return messages;
    }
    static constexpr auto none = [] { return std::vector<std::string>(); };
};

TEST_F(OnlineLoggerTest, LogEntriesWaitForTheConfigurationAndTheNetwork) {
    OnlineLogger& logger = MakeLogger();
    logger.EnqueueLog({{"message", "a"}});
    logger.EnqueueLog({{"message", "Argument cannot be null. Parameter name: baseStream"}});
    Step();
    EXPECT_EQ(TakeSent(), none());

    FetchConfiguration();
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    logger.EnqueueLog({{"message", "b"}});
    Step();
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    for (int i = 0; i < 3; ++i) Step();
    EXPECT_EQ(TakeSent(), (std::vector<std::string>{"a", "b"}));
}

TEST_F(OnlineLoggerTest, UnsentLogEntriesAreSentAfterARestart) {
    OnlineLogger& logger = MakeLogger();
    logger.EnqueueLog({{"message", "a"}});
    logger.EnqueueLog({{"message", "b"}});
    Engine::SceneObject& object = hub->GetObject();
    object.DestroyImmediately();
    EXPECT_EQ(Engine::Preferences::GetText("CachedLogs"), R"([{"message":"a"},{"message":"b"}])");

    MakeHub();
    auto& next = hub->GetObject().AddComponent<AWSCognitoLambda>();
    MakeLogger();
    EXPECT_FALSE(Engine::Preferences::Has("CachedLogs"));
    next.GetConfigurationAsync(false, false, {});
    Step();
    calls.clear();
    for (int i = 0; i < 3; ++i) Step();
    EXPECT_EQ(TakeSent(), (std::vector<std::string>{"a", "b"}));
}

TEST_F(OnlineLoggerTest, ConfigurationCanTurnLoggingOff) {
    OnlineLogger& logger = MakeLogger();
    FetchConfiguration();
    GetConfiguration().useOnlineLogger = false;
    logger.EnqueueLog({{"message", "a"}});
    Step();
    GetConfiguration().useOnlineLogger = true;
    for (int i = 0; i < 3; ++i) Step();
    EXPECT_EQ(TakeSent(), none());
}

TEST_F(OnlineLoggerTest, NestedExceptionsAreIncluded) {
    Json log;
    try {
        try {
            throw std::runtime_error("inner");
        } catch (...) {
            std::throw_with_nested(std::runtime_error("outer"));
        }
    } catch (...) {
        log = OnlineLogger::ConvertExceptionToJsonData(std::current_exception());
    }
    EXPECT_EQ(log["message"], "outer");
    EXPECT_EQ(log["innerException"]["message"], "inner");
    EXPECT_TRUE(log["innerException"]["innerException"].is_null());
}

}  // namespace Corvex
