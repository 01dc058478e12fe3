#include "engine/core/Json.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "game/ads/PartnersTest.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/GameConfigLoader.h"
#include "game/device/LocalNotificationHandler.h"
#include "game/device/LocalizationInitializer.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/events/WelcomeWeekSetting.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {
namespace {

using namespace std::chrono_literals;
using CommandLibrary::Commands;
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
    checker->SetBackendReached(false);
    EXPECT_EQ(told, "ReachableViaLocalAreaNetwork NotReachable ");
    checker->SetBackendReached(true);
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
        return {{"Too late", "It is over.", now - 1s}, {"Hello", " ", now + 60s}, {"Ahoy", "Your lives are back!", now + 60s},
                {"Good morning", "Your gift is here.", now + 1h}};
    });
    const auto getScheduled = [] {
        std::string titles;
        const auto text = Engine::Files::Read(Engine::Files::GetDataFolder() / "reminders.json");
        for (const auto& each : Engine::Json::parse(text.value_or("[]"))) titles += each.value("title", "") + '|';
        return titles;
    };
    Engine::World::Get().SetFocus(false);
    EXPECT_TRUE(getScheduled().ends_with("|Ahoy|Good morning|")) << getScheduled();
    EXPECT_EQ(getScheduled().find("Too late"), std::string::npos);
    ASSERT_TRUE(StepUntil([] { return IsShown("Reminder"); }, 70));
    EXPECT_TRUE(getScheduled().ends_with("|Good morning|")) << "the first reminder must not replace the next one";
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

// The quest starts on Saturday, and the lighthouse ends on Thursday, both at 8:00 UTC. If a notification is due at night, it comes
// at 8:00 local time.
TEST_F(DeviceTest, QuestAndLighthouseAreAnnouncedToPlayersWithEnoughLevels) {
    const Engine::UtcTime tuesday = std::chrono::sys_days(std::chrono::year(2026) / 3 / 3), friday = tuesday + 72h;
    const struct {
        Engine::UtcTime today;
        int level;
        const char* title;
        std::optional<std::chrono::hours> time;
        const char* zone = "Europe/London";
    } cases[] = {{friday, 30, "A new quest!", {}},
                 {friday, 40, "A new quest!", 32h},
                 {friday, 40, "A new quest!", 37h, "America/New_York"},
                 {tuesday, 40, "The lighthouse goes dark soon", 38h},
                 {tuesday, 40, "The lighthouse goes dark soon", 45h, "Australia/Sydney"}};
    for (const auto& [today, level, title, time, zone] : cases) {
        Engine::Clock::Stop(today + 12h);
        Engine::Clock::SetLocalZone(zone);
        Start();
        ASSERT_TRUE(StepUntil([] {
            return DataFramework::Get<LocalizationInitializer>()->IsInitialized() &&
                   DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived();
        }));
        GetPlayer().GetProgress().SetMaxLevel(level);
        GetPlayer().GetProgress().SetMaxEngagedLevel(level + 1);
        const auto events = DataFramework::Get<EventManager>();
        Commands::RunOn(events->TryActivateEvent(GetPlayer().GetProgress().GetEvent<StreakEventSetting>()), *events);
        Pass(1);
        Engine::World::Get().SetFocus(false);
        std::optional<std::chrono::hours> announced;
        const auto text = Engine::Files::Read(Engine::Files::GetDataFolder() / "reminders.json");
        for (const auto& each : Engine::Json::parse(text.value_or("[]"))) {
            if (each["title"] != title) continue;
            const Engine::UtcTime at(std::chrono::milliseconds(each["time"].get<std::int64_t>()));
            announced = std::chrono::round<std::chrono::hours>(at - today);
        }
        EXPECT_EQ(announced, time) << title << " " << zone;
    }
}

// Players get daily gifts from level 3 on. Then the reminder of the next gift is enough.
TEST_F(DeviceTest, PlayersGetOneReminderOnTheNextDay) {
    const struct {
        int level;
        const char* title;
    } cases[] = {{2, "The next level is waiting"}, {3, "Come back to the harbor!"}, {40, "Come back to the harbor!"}};
    const Engine::UtcTime evening = std::chrono::sys_days(std::chrono::year(2026) / 3 / 6) + 18h;
    for (const auto& [level, title] : cases) {
        Engine::Clock::Stop(evening);
        Start();
        ASSERT_TRUE(StepUntil([] {
            return DataFramework::Get<LocalizationInitializer>()->IsInitialized() &&
                   DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived();
        }));
        GetPlayer().GetProgress().SetMaxLevel(level - 1);
        const auto events = DataFramework::Get<EventManager>();
        const bool hasGifts = level >= 3;
        if (hasGifts) {
            Commands::RunOn(events->TryActivateEvent(GetPlayer().GetProgress().GetEvent<WelcomeWeekSetting>()), *events);
            Pass(1);
        }
        Engine::World::Get().SetFocus(false);
        std::string titles;
        const auto text = Engine::Files::Read(Engine::Files::GetDataFolder() / "reminders.json");
        for (const auto& each : Engine::Json::parse(text.value_or("[]"))) {
            const Engine::UtcTime at(std::chrono::milliseconds(each["time"].get<std::int64_t>()));
            if (std::chrono::round<std::chrono::hours>(at - evening) == 24h) titles += each["title"];
        }
        EXPECT_EQ(titles, title) << "level " << level;
    }
}

}  // namespace
}  // namespace Corvex
