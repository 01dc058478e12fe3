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
        hub->GetObject().AddComponent<MainThreadDispatcher>();   // which brings the phone's answers
        hub->StartRoutine(hub->Start());
        for (int i = 0; i < 2; ++i) Step();
        FetchConfiguration();
    }

    std::vector<std::string> TakeTokens() {   // that the backend was told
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

    token.clear();
    start();
    std::string log;
    const int listener = Engine::Log::AddListener([&](const std::string& message, const auto&, auto) { log += message; });
    for (int i = 0; i < 100; ++i) Step(0.33);   // longer than it waits
    Engine::Log::RemoveListener(listener);
    EXPECT_NE(log.find("AWSSimpleNotificationFailedToRegister"), std::string::npos) << log;
}

TEST_F(PushTest, ThePhoneAsksHimFirst) {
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
    EXPECT_EQ(TakeTokens(), std::vector<std::string>{"app:phone"}) << "he may allow it later";
    IPermissionService::instance = before;
}

// Notes which tokens the backend of the whole game is told.
struct WithBackend {
    WithBackend() {
        Services::Install();
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        Engine::WebRequest::Serve(fmt::format("https://{}/", JsonCredentials::hostWithin),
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

TEST_F(PushInTheGameTest, TheBackendHearsOnceWhereThePhoneIs) {
    const std::vector<std::string> once{"lantern-harbor:" + Engine::Platform::GetDeviceId()};
    Step(5);
    EXPECT_EQ(std::exchange(tokens, {}), once);   // at the start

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
    comeBack("PopupRateMe");   // from now on, popups open there
    EXPECT_EQ(tokens, once);
    errors.clear();   // of all who looked for the network
}

}  // namespace Corvex
