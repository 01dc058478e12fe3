#include "engine/core/Json.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "game/ads/PartnersTest.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/GameConfigLoader.h"
#include "game/device/LocalNotificationHandler.h"
#include "game/device/LocalizationInitializer.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {
namespace {

using namespace std::chrono_literals;
using Engine::NetworkReachability;

class DeviceTest : public PartnersTest {
protected:
    ~DeviceTest() override { BackendTroubles::Get() = {}; }
};

TEST_F(DeviceTest, OnlyLosingAndRegainingTheNetworkIsReported) {
    Start();
    const auto checker = DataFramework::Get<NetworkReachabilityChecker>();
    std::string told;
    checker->networkReachabilityChanged.Add(
        [&](const NetworkReachabilityChangedEventArgs& args) { told += Engine::ToName(args.networkReachability) + ' '; });
    const auto reach = [](NetworkReachability state, double seconds) {
        Engine::Platform::SetNetworkReachability(state);
        Pass(seconds);
    };
    reach(NetworkReachability::ReachableViaLocalAreaNetwork, 5);
    reach(NetworkReachability::ReachableViaCarrierDataNetwork, 10);
    reach(NetworkReachability::NotReachable, 1);   // too short to be noticed, because the network is checked every 10 seconds
    reach(NetworkReachability::ReachableViaLocalAreaNetwork, 10);
    EXPECT_EQ(told, "ReachableViaLocalAreaNetwork ");
    checker->SetLastLambdaReached(false);
    EXPECT_EQ(told, "ReachableViaLocalAreaNetwork NotReachable ");
    checker->SetLastLambdaReached(true);
    EXPECT_TRUE(checker->IsLastReachable());
}

TEST_F(DeviceTest, UnknownLanguagesFallBackToEnglish) {
    struct Choice {
        const char *picked, *spoken, *code;
    };
    for (const Choice& choice : {Choice{"", "English", "en"}, {"Klingon", "English", "en"}, {"Russian", "Russian", "ru"}}) {
        Engine::Preferences::SetText(LocalizationInitializer::LocalizationPrefsKey, choice.picked);
        Start();
        const auto initializer = DataFramework::Get<LocalizationInitializer>();
        ASSERT_TRUE(StepUntil([&] { return initializer->IsInitialized(); }));
        EXPECT_EQ(LocalizationInitializer::GetCurrentLanguage(), choice.spoken);
        EXPECT_EQ(initializer->GetCurrentLanguageCode(), choice.code);
    }
    Engine::Preferences::Delete(LocalizationInitializer::LocalizationPrefsKey);
}

TEST_F(DeviceTest, RemindersAreSentEvenIfTheClockIsWrong) {
    BackendTroubles::Get().clockAhead = 48 * 3600;
    Start();
    ASSERT_TRUE(StepUntil([] { return DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived(); }));
    EXPECT_GT(Engine::Clock::GetPhoneUtc() - Engine::Clock::GetUtc(), 47h);
    ASSERT_TRUE(StepUntil([] { return DataFramework::Get<LocalizationInitializer>()->IsInitialized(); }));
    const auto handler = DataFramework::Get<LNS::LocalNotificationHandler>();
    const auto now = Engine::Clock::GetUtc();
    handler->RegisterNotificationFuncs(*handler, [=]() -> std::vector<LNS::LocalNotification> {
        return {{"Too late", "It is over.", now - 1s}, {"Hello", " ", now + 60s}, {"Ahoy", "Your lives are back!", now + 60s}};
    });
    const auto getScheduled = [] {
        std::string titles;
        const auto text = Engine::Files::Read(Engine::Files::GetDataFolder() / "reminders.json");
        for (const auto& each : Engine::Json::parse(text.value_or("[]"))) titles += each.value("title", "") + '|';
        return titles;
    };
    Engine::World::Get().SetFocus(false);
    EXPECT_TRUE(getScheduled().ends_with("|Ahoy|")) << getScheduled();
    EXPECT_EQ(getScheduled().find("Too late"), std::string::npos);
    ASSERT_TRUE(StepUntil([] { return IsShown("Reminder"); }, 70));
    Pass(0.5);
    Engine::World::Get().SetFocus(true);   // a tap on a reminder opens the game first
    Tap("Reminder/Card");
    EXPECT_FALSE(IsShown("Reminder"));
    EXPECT_EQ(getScheduled(), "");
    EXPECT_TRUE(LNS::ILocalNotificationService::instance->TakeLastOpened());

    GetPlayer().GetSettings().SetNotificationsEnabled(false);
    Engine::World::Get().SetFocus(false);
    EXPECT_EQ(getScheduled(), "");
}

// The test starts on a Friday, between two quests.
TEST_F(DeviceTest, NewQuestIsOnlyAnnouncedToPlayersWithEnoughLevels) {
    const Engine::UtcTime friday = std::chrono::sys_days(std::chrono::year(2026) / 3 / 6);
    for (const int level : {30, 40}) {
        Engine::Clock::Stop(friday + 12h);
        Start();
        ASSERT_TRUE(StepUntil([] {
            return DataFramework::Get<LocalizationInitializer>()->IsInitialized() &&
                   DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived();
        }));
        GetPlayer().GetProgress().SetMaxLevel(level);
        GetPlayer().GetProgress().SetMaxEngagedLevel(level + 1);
        Pass(1);
        Engine::World::Get().SetFocus(false);
        std::map<std::string, std::chrono::hours> reminders;
        const auto text = Engine::Files::Read(Engine::Files::GetDataFolder() / "reminders.json");
        for (const auto& each : Engine::Json::parse(text.value_or("[]"))) {
            const Engine::UtcTime time(std::chrono::milliseconds(each["time"].get<std::int64_t>()));
            reminders[each["title"].get<std::string>()] = std::chrono::round<std::chrono::hours>(time - friday);
        }
        EXPECT_EQ(reminders.contains("A new quest!"), level == 40);
        if (level == 40) EXPECT_EQ(reminders["A new quest!"], 32h);
    }
}

}  // namespace
}  // namespace Corvex
