#include "game/accounts/push/AWSSimpleNotification.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/backend/ClientTest.h"
#include "game/device/AndroidPermissionsManager.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelReturn.h"
#include "game/maps/MapTest.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/trees/UserSettings.h"
#include "services/Services.h"
#include "services/backend/Backend.h"

namespace Corvex {

class PushTest : public ClientTest {
protected:
    PushTest() {
        hub->GetObject().AddComponent<MainThreadDispatcher>();   // delivers the phone's answers
        hub->StartRoutine(hub->Start());
        for (int i = 0; i < 2; ++i) Step();
        FetchConfiguration();
    }

    std::vector<std::string> TakeTokens() {   // returns the tokens that were sent to the backend
        for (int i = 0; i < 3; ++i) Step();
        std::vector<std::string> tokens;
        for (const Call& call : std::exchange(calls, {})) {
            if (const Json parameters = call.Read(); parameters.contains("token")) {
                tokens.push_back(parameters["token"].get<std::string>());
            }
        }
        return tokens;
    }

    std::string& token = DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->fullToken;
};

TEST_F(PushTest, PushTokenIsSentOnceThePlayerHasWonEnoughLevels) {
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
    token = "app:new";   // this token arrives late
    EXPECT_EQ(TakeTokens(), std::vector<std::string>{"app:new"});

    token.clear();
    start();
    std::string log;
    const int listener = Engine::Log::AddListener([&](const std::string& message, const auto&, auto) { log += message; });
    for (int i = 0; i < 100; ++i) Step(0.33);   // 33 seconds, which is longer than the timeout
    Engine::Log::RemoveListener(listener);
    EXPECT_NE(log.find("AWSSimpleNotificationFailedToRegister"), std::string::npos) << log;
}

TEST_F(PushTest, PermissionIsRequestedBeforeTheTokenIsSent) {
    struct Phone : IPermissionService {
        bool IsPermissionGranted(const std::string&) const override { return false; }
        void RequestPermissionAsync(const std::vector<std::string>& permissions, AndroidPermissionCallback callback) override {
            asked += permissions.at(0);
            answer = [=] { callback.onPermissionDenied(permissions.at(0)); };
        }
        std::string asked;
        std::function<void()> answer;
    };
    const auto phone = std::make_shared<Phone>();
    const auto before = std::exchange(IPermissionService::instance, phone);
    token = "app:phone";
    hub->GetObject().AddComponent<AWSSimpleNotification>().Register();
    EXPECT_TRUE(TakeTokens().empty());
    ASSERT_EQ(phone->asked, "android.permission.POST_NOTIFICATIONS");
    phone->answer();
    EXPECT_EQ(TakeTokens(), std::vector<std::string>{"app:phone"}) << "the player may allow notifications later";
    IPermissionService::instance = before;
}

// Records the push tokens that the whole game sends to the built-in backend.
struct WithBackend {
    WithBackend() {
        Services::Install();
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        Engine::WebRequest::Serve(fmt::format("https://{}/", JsonCredentials::simulatedHost),
                                  [this](const Engine::WebRequest& request, const std::string& path) {
                                      const auto parameters = CompressionWrapper::Unwrap(Engine::Json::parse(request.body));
                                      if (path.ends_with("user/push-token")) {
                                          tokens.push_back(parameters["token"].get<std::string>());
                                      }
                                      return backend.Answer(request, path);
                                  });
    }
    ~WithBackend() { Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable); }

    Services::Backend backend;
    std::vector<std::string> tokens;
};

class PushInTheGameTest : public WithBackend, public MapTest {};

TEST_F(PushInTheGameTest, PushTokenIsSentOnlyOnce) {
    const std::vector<std::string> once{"lantern-harbor:" + Engine::Platform::GetDeviceId()};
    Step(5);
    EXPECT_EQ(std::exchange(tokens, {}), once);   // the token is sent at the start of the game

    Reach({0, 30});
    OpenMap();
    GetPlayer().GetSettings().SetPushPermissionLevelReached(false);
    const auto comeBack = [this](const char* popup) {
        map->GetComponent<LevelEntry>()->levelIndex = 29;
        map->GetComponent<LevelReturn>()->ApplyProgress({.newLevelUnlocked = true}, LeaveLevelType::Win);
        StepUntil([popup] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == popup; });
    };
    comeBack("PopupPlay");
    WaitForMap();
    EXPECT_EQ(tokens, once);
    comeBack("PopupRateMe");   // popups can open on the map from now on
    EXPECT_EQ(tokens, once);
    errors.clear();   // ignore errors about the missing network
}

}  // namespace Corvex
