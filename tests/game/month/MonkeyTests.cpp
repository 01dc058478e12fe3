#include <gtest/gtest.h>

#include <cstdlib>
#include <string>
#include <vector>

#include <fmt/format.h>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/World.h"
#include "engine/ui/Selectable.h"
#include "game/Luck.h"
#include "game/Play.h"
#include "game/Player.h"
#include "game/ads/network/AdTroubles.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/GameConfigLoader.h"
#include "game/content/ContentTroubles.h"
#include "game/events/EventManager.h"
#include "game/foundation/settings/PreferenceStoreExtension.h"
#include "game/logins/LoginTroubles.h"
#include "game/maps/MapTest.h"
#include "game/month/Bookkeeper.h"
#include "game/month/Onlooker.h"
#include "game/month/Outside.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/play/hud/PowerUpBase.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/liveops/EventSetting.h"
#include "game/state/storage/EncryptedJsonFileStorage.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/purchases/StoreTroubles.h"
#include "game/tutorials/FTUEManager.h"
#include "services/Services.h"

namespace Corvex {
namespace {

using Engine::Clock;
using Engine::Input;
using Engine::Screen;
using Engine::Vector2;
using Engine::World;
using namespace std::chrono_literals;

struct MapProgress : MapTest {
    using MapTest::Reach;   // protected in MapTest
};

// Taps, swipes and goes back at random. Meanwhile, the device is turned, put away and disconnected, the game restarts, new content
// is published, and the player also plays on another device. With some seeds, the device is slow. A quarter of the time, there is
// no network. Services answer after 0.3 seconds, or sometimes after 3 seconds and in any order.
//
// Sometimes the taps pause, and an Onlooker checks what opens by itself. At least every two minutes, a Player must find the way
// back to the map. If that fails, a screenshot is saved in the folder that the environment variable ALBUM names.
class Monkey : public testing::Test, protected Luck {
protected:
    static constexpr WorldLevelIndex beforeGate = {0, 19}, firstEndlessLevel = {WorldLevelIndex::endOfContentWorld, 0};

    Monkey() {
        Engine::Random::Seed(seed);
        Clock::Stop();
        Clock::SetLocalZone("Europe/Berlin");
        onlooker.tell = [this](const std::string& what) { Note("    " + what); };
        onlooker.complain = books.complain = [this](const std::string& what) {
            ADD_FAILURE() << fmt::format("after {:.1f} s: {}; SEED={} MINUTES={}", time, what, seed, minutes);
        };
        Recover();
    }
    ~Monkey() override {
        Recover();
        LoginTroubles::Get() = {};
        SwitchOff();
        Engine::Log::RemoveListener(listener);
    }

    void Live(WorldLevelIndex reached, Engine::UtcTime begin = Clock::GetUtc(), bool hasAllEvents = false) {
        Begin(reached, begin, hasAllEvents);
        TellBackend();
        for (double end = minutes * 60; time < end && !HasLeft();) {
            for (const double rest = time + Draw(20, 120); time < rest && !HasLeft();) Act();
            isOffline = OneOf(4);
            Recover();
            ExpectWayOut();
            if (OneOf(3)) PutAway();
            if (OneOf(2)) PlaySensibly();
            if (OneOf(3)) Restart();
        }
        isOffline = false;
        Recover();
        CompareWithFreshGame();
    }

    // Plays one level after another like a normal player, to reach everything that the game celebrates. Sometimes taps on something
    // else.
    void PlayOn(WorldLevelIndex reached, Engine::UtcTime begin = Clock::GetUtc()) {
        Begin(reached, begin);
        for (double end = minutes * 60; time < end && !HasLeft();) {
            for (const double rest = time + 60; time < rest && !HasLeft();) {
                PlaySensibly();
                if (OneOf(3)) TapControl();
            }
            CompareWithFreshGame();
        }
    }

    // Keeps the game open for a week. Twice a day it resumes with a new configuration, and on the fourth day the last city is
    // released.
    void LiveForAWeek(WorldLevelIndex reached) {
        isKeptOpen = true;
        const Engine::UtcTime begin = At(12, 5, 9h);
        Outside::HoldBackLastCity(begin + 80h);
        Begin(reached, begin);
        for (int halfDays = 0; halfDays < 14 && !HasLeft(); ++halfDays) {
            for (const double rest = time + std::max(10, 60 * minutes / 14); time < rest && !HasLeft();) Act();
            Recover();
            ExpectWayOut();
            Note(fmt::format("{:.1f} days later", (halfDays + 1) / 2.0));
            World::Get().SetFocus(false);
            World::Get().SetPaused(true);
            Outside::PublishConfiguration();
            Clock::Advance(12 * 3600);
            World::Get().SetPaused(false);
            World::Get().SetFocus(true);
            LookOn();
        }
        CompareWithFreshGame();
    }

    // Returns a time 30 seconds before the given hour in 2026, because many events begin or end on the hour. Hours are in UTC. The
    // player is in Berlin, where it is an hour later, and two hours in summer.
    static constexpr Engine::UtcTime At(int month, int day, std::chrono::hours hour) {
        return std::chrono::sys_days(std::chrono::year(2026) / month / day) + hour - 30s;
    }

private:
    // Returns true if the game has quit, for example because the account was deleted. This process can't start it again.
    static bool HasLeft() { return World::Get().IsQuitting(); }

    void Begin(WorldLevelIndex reached, Engine::UtcTime begin, bool hasAllEvents = false) {
        Clock::Stop(begin);
        Start();
        books.Accept();
        if (reached.IsFirstLevel()) return;
        Play::Until([] { return DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived(); });
        MapProgress::Reach(reached);
        GetPlayer().GetProgress().SetMaxEngagedLevel(GetPlayer().GetProgress().GetCurrentLevelIndex());
        GetPlayer().GetConsumables().SetGold(5000);
        if (reached == beforeGate) MissSouvenir();
        if (hasAllEvents) BeginEvents();
        TellBackend();
        SwitchOff();   // as if this progress was made long ago
        Start();
        if (!GetPlayer().GetSettings().GetClubSettings().HasClubsAccess()) return;
        Outside::FoundClub();
        Play::Until([] { return GetPlayer().GetSettings().GetClubSettings().IsInClub(); });
    }

    static void TellBackend() {
        const auto isOver = [] { return !GetPlayer().GetCloudSync().IsSyncing(); };
        Play::Until(isOver);   // waits for an earlier sync
        GetPlayer().SyncWithServer();
        Play::Until(isOver);
    }

    void Start() {
        Services::Install();
        Outside::Install();
        Screen::SetSize(Engine::Canvas::referenceSize);
        FTUEManager::GetInstance()->areTutorialsEnabled = hasTutorials;
        World::Get().LoadScene("LoadingScene");
        ASSERT_TRUE(Play::Happens([this] { return books.Look(Play::frame), GetPlayer().IsInitialized(); }));
    }

    // Removes a souvenir, so that the gate stays closed.
    static void MissSouvenir() {
        UserProgress& progress = GetPlayer().GetProgress();
        progress.GetLevel(beforeGate).Won(1000, 1, 20, false);
        WorldSetting& world = progress.GetWorld(beforeGate.worldIndex);
        CollectableSetting& souvenir =
            world.GetCollection().GetCollectables()[world.GetCity()->GetCollectableIndicesForGate(0).front()];
        souvenir.SetClaimed(false);
        souvenir.SetAmount(0);
    }

    static void BeginEvents() {   // begins all configured events
        EventManager& calendar = *DataFramework::Get<EventManager>();
        for (const auto& setting : GetPlayer().GetProgress().GetEvents()) {
            using enum CorvexEvent::EventTypes;
            if (setting->GetEventType() == ShortLevelABTestEvent) continue;   // a short city would end before the player's level
            const auto& events = calendar.GetParsedCorvexEvents();
            const auto event = std::ranges::find(events, setting->GetEventType(), [](const auto& each) { return each->type; });
            if (event != events.end()) calendar.ActivateEvent(*setting, **event, Placements::DebugMenu, "", true);
        }
    }

    static void SwitchOff() {
        World::Reset();
        EncryptedJsonFileStorage::Wait();
        Extension::PreferenceStoreExtension::WaitForBackup();
        Engine::Preferences::Close();
    }

    void Restart() {
        if (HasLeft() || isKeptOpen) return;
        Note("restart");
        if (OneOf(2)) World::Get().SetPaused(true);   // otherwise, the game is killed without notice
        SwitchOff();
        Clock::Advance(Draw(1, OneOf(3) ? 200'000 : 60));
        onlooker.Forget();
        Start();
    }

    void CompareWithFreshGame() {
        Recover();
        ExpectWayOut();
        if (HasLeft()) return;
        Note("compare with a fresh game");
        FTUEManager::GetInstance()->areTutorialsEnabled = hasTutorials = false;   // a lesson would only start in one of the games
        const auto start = [this] {
            onlooker.Forget();
            Start();
        };
        const auto choose = [this, day = Draw(0, 999)](const std::string& place) {   // short tests visit a quarter of the places
            return minutes > 1 || std::hash<std::string>()(place + std::to_string(day)) % 4 == 0;
        };
        books.CompareWithFreshGame(start, choose);
        FTUEManager::GetInstance()->areTutorialsEnabled = hasTutorials = true;
    }

    // Answers no if the game asks whether to quit. Otherwise the test would end.
    void StayInGame() {
        if (!Onlooker::IsAskedWhetherToQuit()) return;
        Wait(2);
        const auto no = Play::Find("PopupYesNo/Panel/No");
        if (const auto place = no ? Play::FindTouchPoint(no->GetTransform()) : std::nullopt) Input::Tap(*place);
        Wait(2);
    }

    void Act() {
        StayInGame();
        const int kind = Draw(0, 99);
        if (kind < 50) {
            if (IsTurningPoint(TapControl()) && OneOf(2)) return LookOn();
        } else if (kind < 76) {
            Tap(GetPlace());
        } else if (kind < 88) {
            Swipe();
        } else if (kind < 92) {
            Note("back");
            Input::PressBack();
        } else if (kind < 94) {
            Input::Type(OneOf(2) ? "Ada \"<b>\n" : "\b7");
        } else if (kind < 95) {
            LookOn();
        } else if (kind < 96) {
            PutAway();
            if (OneOf(2)) PlaySensibly();
        } else if (kind < 98) {
            Cut();
        } else if (kind < 99) {
            constexpr Vector2 sizes[] = {{750, 1334}, {1080, 2400}, {1536, 2048}, {1334, 750}, {320, 480}};
            const Vector2 size = sizes[Draw(0, 4)];
            Note(fmt::format("{} x {}", size.x, size.y));
            Screen::SetSize(size);
        } else if (OneOf(4)) {
            Restart();
        } else {
            PlaySensibly();
        }
        Wait(OneOf(10) ? Draw(1, 8) : Draw(1, 20) / 20.0);
    }

    // Waits without any touch, so that the Onlooker notices everything that opens by itself.
    void LookOn() {
        Note("only watch");
        Wait(Draw(4, 10));
    }

    // Returns true for controls that lead to another screen, where waiting popups may open.
    static bool IsTurningPoint(const std::string& control) {
        constexpr std::string_view names[] = {"Play", "Close", "Ok", "Elements/"};
        return std::ranges::any_of(names, [&](std::string_view name) { return control.find(name) != control.npos; });
    }

    std::string TapControl() {
        const auto [path, place] = FindControl();
        if (path.empty()) return {};
        Note("tap " + path);
        if (OneOf(8)) {   // taps with a second finger, too
            const auto [otherPath, otherPlace] = FindControl();
            Note("  and " + otherPath);
            Input::Press(otherPlace, 1);
            Tap(place);
            Wait(Draw(1, 6) * Play::frame);
            Input::Release(otherPlace, 1);
        } else {
            Tap(place);
        }
        return path;
    }

    // Finds a random control that can be touched. The path is empty if there is none.
    std::pair<std::string, Vector2> FindControl() {
        const auto controls = World::Get().FindComponents<Engine::Selectable>();
        for (int tries = controls.empty() ? 0 : 10; tries > 0; --tries) {
            const auto& control = *controls[Draw(0, static_cast<int>(controls.size()) - 1)];
            if (const auto place = Play::FindTouchPoint(control)) return {control.GetObject().GetPath(), *place};
        }
        return {};
    }

    void Tap(Vector2 place) {
        Input::Tap(place);
        if (!OneOf(4)) return;
        Wait(Draw(1, 30) * Play::frame);
        Note("  again");
        Input::Tap(place);
    }

    // Plays like a normal player for a while, to reach more of the game.
    void PlaySensibly() {
        Player player([] {});
        player.tell = [this](const std::string& now) { Note("  " + now); };
        const bool looksOn = OneOf(2);   // stops tapping when a level starts, and watches what opens
        for (const double end = time + Draw(1, 40); time < end && !HasLeft();) {
            StayInGame();
            player.Update();
            Wait(Play::frame);
            Disturb();
            if (looksOn && onlooker.GetLastTap().ends_with("Panel/Play")) return LookOn();
        }
    }

    // Opens something over the board and goes back. `books` compares the board before and after.
    void Interrupt() {
        Wait(3);
        TapControl();
        for (int i = 0; i < 2; ++i) {
            Wait(1);
            if (!Popup::PopupManager::GetInstance().IsClear()) Input::PressBack();
        }
        Wait(4);
    }

    // Sometimes interrupts a level or a lesson, or taps a power-up.
    void Disturb() {
        if (!Zuzivaz::ZuzivazSceneManager::IsNull() && OneOf(400)) Interrupt();
        if (FTUEManager::GetInstance()->IsRunning() && OneOf(300)) PutAway();
        if (!OneOf(200)) return;
        const auto powerUps = World::Get().FindComponents<Zuzivaz::PowerUpBase>();
        if (powerUps.empty()) return;
        const auto& powerUp = *powerUps[Draw(0, static_cast<int>(powerUps.size()) - 1)];
        Note("  tap " + powerUp.GetObject().GetPath());
        if (const auto place = Play::FindTouchPoint(powerUp)) Tap(*place);
    }

    void Swipe() {
        const int finger = OneOf(4) ? 1 : 0;
        Vector2 at = GetPlace();
        const Vector2 to = GetPlace();
        Input::Press(at, finger);
        for (int steps = Draw(1, 15); steps > 0; --steps) {
            Wait(Play::frame);
            Input::Move(at += (to - at) / static_cast<float>(steps), finger);
        }
        if (OneOf(20)) return Input::Cancel();
        Input::Release(at, finger);
    }

    void PutAway() {
        Note("put away");
        World::Get().SetFocus(false);
        if (OneOf(2)) Outside::PublishContent();
        if (OneOf(5)) Outside::PlayOnAnotherPhone();
        if (OneOf(6)) Travel();
        if (OneOf(2)) {
            World::Get().SetPaused(true);
            Clock::Advance(Draw(1, OneOf(4) ? 100'000 : 300));
            World::Get().SetPaused(false);
        }
        World::Get().SetFocus(true);
    }

    // Changes the time zone, and sometimes the device's clock.
    void Travel() {
        constexpr const char* zones[] = {"Europe/Berlin", "America/Los_Angeles", "Pacific/Auckland", "Asia/Kolkata"};
        const char* zone = zones[Draw(0, 3)];
        const int hours = OneOf(2) ? Draw(-30, 30) : 0;
        Note(fmt::format("in {}, {:+} hours", zone, hours));
        Clock::SetLocalZone(zone);
        Clock::SetPhoneUtc(Clock::GetPhoneUtc() + std::chrono::hours(hours));
    }

    void Cut() {
        const bool isOff = OneOf(2);
        const float share = Draw(0, 10) / 10.0f;
        Note(fmt::format("network {}, {:.1f} of all requests fail", isOff ? "off" : "on", share));
        Engine::Platform::SetNetworkReachability(isOff ? Engine::NetworkReachability::NotReachable
                                                       : Engine::NetworkReachability::ReachableViaCarrierDataNetwork);
        const auto maybe = [&] { return OneOf(2) ? share : 0; };
        BackendTroubles::Get() = {
            .delay = Draw(0, 30) / 10.0, .hasty = maybe(), .refused = maybe(), .lost = maybe(), .garbled = maybe()};
        ContentTroubles::Get() = {.bytesPerSecond = OneOf(3) ? 3e4 : 12e6, .refused = maybe(), .garbled = maybe()};
        AdTroubles::Get() = {.neverLoads = OneOf(4), .failsToShow = OneOf(4), .neverOpens = OneOf(4), .vanishes = OneOf(4)};
        StoreTroubles::Get() = {.isPaymentOpen = OneOf(4), .isReportLost = OneOf(4), .isReportedTwice = OneOf(4)};
        auto& logins = LoginTroubles::Get();
        logins = {.delay = Draw(0, 30) / 10.0,
                  .answer = static_cast<LoginTroubles::Answer>(Draw(0, 3)),
                  .areRevoked = logins.areRevoked || OneOf(12)};
    }

    void Recover() {
        Outside::SetConnection(OneOf(4) ? Outside::Connection::Slow : Outside::Connection::Good);
        ContentTroubles::Get() = {.refused = isOffline ? 1.0f : 0};
        AdTroubles::Get() = {};
        Input::Cancel();
        Screen::SetSize(Engine::Canvas::referenceSize);
        Engine::Platform::SetNetworkReachability(isOffline ? Engine::NetworkReachability::NotReachable
                                                           : Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    }

    void ExpectWayOut() {
        Note(isOffline ? "find the way to the map, offline" : "find the way to the map");
        bool isOnMap = false;
        Player player([] {});
        player.tell = [&](const std::string& now) { Note("  " + now); };
        player.playsOn = [&] { return isOnMap = true, false; };
        player.startsLevels = false;   // otherwise the next level might start without a visit to the map
        constexpr double maxSeconds = 900;
        for (const double end = time + maxSeconds; time < end && !isOnMap && !HasLeft();) {
            StayInGame();
            player.Update();
            Wait(Play::frame);
        }
        if (isOnMap || HasLeft()) return;
        const auto& popups = Popup::PopupManager::GetInstance();
        ADD_FAILURE() << fmt::format(
            "found no way to the map, {:.0f} s after the start of the test; popups: {}; opening: {}, closing: {}, spinner: {}",
            time, popups.GetStackedPopupNames(), popups.IsOpening(), popups.IsClosing(), popups.GetShowSpinner());
        const std::string name = testing::UnitTest::GetInstance()->current_test_info()->name();
        if (const char* album = std::getenv("ALBUM")) Screen::Save(fmt::format("{}/{}-{}.png", album, name, seed));
    }

    void Wait(double seconds) {
        while (seconds > 0) {
            const double frame = !isSlowPhone ? Play::frame : OneOf(40) ? Clock::longestFrame : 0.05;
            World::Get().Step(frame);
            seconds -= frame;
            time += frame;
            if (HasLeft()) continue;
            onlooker.Look(frame);
            books.Look(frame);
        }
    }

    void Note(const std::string& what) {
        if (printsSteps) fmt::print("{:9.2f} {}\n", time, what);
    }

    Vector2 GetPlace() { return Screen::GetSize() * Vector2(Draw(0, 1000), Draw(0, 1000)) / 1000.0f; }

    double time = 0;
    const bool isSlowPhone = OneOf(4);   // 20 frames per second, and sometimes a very long frame
    bool isKeptOpen = false, hasTutorials = true;
    bool isOffline = false;   // true for some minutes at a time, even after a restart
    Onlooker onlooker;
    Bookkeeper books;

    const int listener =
        Engine::Log::AddListener([this](const std::string& message, const std::string& stack, Engine::LogType type) {
            const bool isStuck = message.ends_with("didn't end");   // WithTimeout.cpp logs this if a step on the map takes too long
            if (type == Engine::LogType::Exception || isStuck) {
                ADD_FAILURE() << "after " << time << " s: " << message << '\n' << stack;
            }
        });
};

TEST_F(Monkey, RandomPlayOfANewPlayer) { Live({0, 0}); }
TEST_F(Monkey, RandomPlayAtAClosedGate) { Live(beforeGate); }
TEST_F(Monkey, RandomPlayInTheThirdCity) { Live({2, 37}); }
TEST_F(Monkey, RandomPlayInTheEndlessLevels) { Live(firstEndlessLevel); }
TEST_F(Monkey, RandomPlayInAGameThatIsOpenForAWeek) { LiveForAWeek({1, 28}); }
TEST_F(Monkey, RandomPlayWhileANewCityIsReleased) { LiveForAWeek(firstEndlessLevel); }

constexpr WorldLevelIndex inSecondCity = {1, 28};

TEST_F(Monkey, WinningThroughAGate) { PlayOn({0, 18}); }
TEST_F(Monkey, WinningTheLastLevelsOfACity) { PlayOn({0, 58}); }
TEST_F(Monkey, WinningWhileATournamentEnds) { PlayOn(inSecondCity, At(12, 5, 20h)); }

TEST_F(Monkey, RandomPlayOnASaturday) { Live(inSecondCity, At(12, 5, 9h), true); }
TEST_F(Monkey, RandomPlayOnAMonday) { Live(inSecondCity, At(12, 7, 7h), true); }
TEST_F(Monkey, RandomPlayAtNineInTheEvening) { Live(inSecondCity, At(12, 5, 20h), true); }
// This test doesn't begin any events, because one of them would change the city at whose gate the player is.
TEST_F(Monkey, RandomPlayAtAGateAtNineInTheEvening) { Live(beforeGate, At(12, 5, 20h)); }
TEST_F(Monkey, RandomPlayAtMidnightOnSunday) { Live(inSecondCity, At(12, 6, 23h), true); }
TEST_F(Monkey, RandomPlayAtTheEndOfAMonth) { Live(inSecondCity, At(11, 30, 23h), true); }
TEST_F(Monkey, RandomPlayAtTheEndOfAYear) { Live(inSecondCity, At(12, 31, 23h), true); }
TEST_F(Monkey, RandomPlayWhenSummerTimeEnds) { Live(inSecondCity, At(10, 25, 1h), true); }

}  // namespace
}  // namespace Corvex
