#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "engine/core/Clock.h"
#include "engine/core/Enum.h"
#include "engine/core/Random.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/World.h"
#include "game/Play.h"
#include "game/Player.h"
#include "game/month/Bookkeeper.h"
#include "game/month/Outside.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/tutorials/FTUEManager.h"
#include "services/Services.h"

namespace Corvex {
namespace {

using Engine::Clock;
using Engine::World;

struct Habits {
    std::vector<int> hours;            // hours of the day (UTC) at which a session starts
    int levels;                        // levels in each session
    std::set<int> daysAway = {};
};

// Plays for a month by taps, restarts the game for each session, and prints what opens. By default, there are at most two short
// sessions a day, because the test is slow. If the environment variable ALBUM names a folder, all sessions are played in full, and
// screenshots of the map are saved there.
class Month : public testing::Test {
protected:
    Month() {
        Engine::Screen::SetSize(Engine::Canvas::referenceSize);
        Engine::Random::Seed(1);
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        Clock::SetLocalZone("Europe/Berlin");
        books.complain = [this](const std::string& what) { ADD_FAILURE() << moment << ": " << what; };
    }

    void Live(Habits habits) {
        if (!album) {
            habits.levels = 1;
            habits.hours.resize(std::min<std::size_t>(habits.hours.size(), 2));
        }
        const Engine::UtcTime firstDay = std::chrono::sys_days(std::chrono::year(2027) / 1 / 11);
        for (int day = 0; day < 30; ++day) {
            if (habits.daysAway.contains(day)) continue;
            for (const int hour : habits.hours) {
                Clock::Stop(firstDay + std::chrono::days(day) + std::chrono::hours(hour));
                moment = fmt::format("{:02}-{:02}", day + 1, hour);
                Outside::SetConnection(day % 4 == 3 ? Outside::Connection::Slow : Outside::Connection::Good);
                Start();
                Play(habits.levels);
                World::Get().SetFocus(false);   // the player leaves the game
                World::Get().SetPaused(true);
                World::Reset();
                Engine::Preferences::Close();
                if (HasFailure()) return;
            }
        }
        fmt::print("gold gained or spent, by reason: {}\n", books.GetGoldByReasons());
    }

private:
    void Start() {
        Services::Install();
        FTUEManager::GetInstance()->areTutorialsEnabled = true;
        World::Get().LoadScene("LoadingScene");
        ASSERT_TRUE(Play::Happens([this] { return books.Look(Play::frame), GetPlayer().IsInitialized(); }));
        UserSettings& settings = GetPlayer().GetSettings();
        settings.SetLastAcknowledgedToS(1);
        settings.SetLastAcknowledgedPrivacy(1);
        settings.SetLastAcknowledgedSummary(1);
    }

    void Play(int levels) {
        std::vector<std::string> seen;
        int played = 0;
        bool isOver = false, hasLooked = false, isSatisfied = false;
        Player player([] {});
        player.tell = [&](const std::string& now) {
            const bool isOnMap = now.starts_with("map") || now.starts_with("world"), isLevel = now.starts_with("level ");
            const bool isEnd = now == "PopupWinCeremony" || now == "PopupFail";
            if (isEnd) played += !std::exchange(isOver, true);
            if (isOnMap || now == "PopupPlay") isOver = false;
            player.startsLevels = played < levels;
            const std::string what = now.substr(0, isLevel ? now.find(',') : now.npos);
            if (!isOnMap && (seen.empty() || seen.back() != what)) seen.push_back(what);
        };
        player.playsOn = [&] {
            if (!std::exchange(hasLooked, true)) Look("first");
            isSatisfied = played >= levels;
            return !isSatisfied;
        };
        constexpr double maxSeconds = 600;   // for each level, including everything that opens before and after it
        double time = 0;
        for (; !isSatisfied && time < levels * maxSeconds; time += Play::frame) {
            player.Update();
            Play::Step();
            books.Look(Play::frame);
        }
        Look("last");
        const UserConsumables& goods = GetPlayer().GetConsumables();
        fmt::print("{}: level {}, {:.0f} s, {} gold, {} lives\n    {}\n", moment,
                   GetPlayer().GetProgress().GetMaxEngagedLevel(), time, goods.GetGold(), goods.GetHearts(),
                   fmt::join(seen, " | "));
        EXPECT_TRUE(isSatisfied) << moment << ": couldn't play " << levels << " levels and return to the map in time";
    }

    void Look(const char* when) const {
        if (album) Engine::Screen::Save(std::filesystem::path(album) / fmt::format("{}-{}.png", moment, when));
    }

    const char* const album = std::getenv("ALBUM");
    std::string moment;   // day and hour, such as "12-19"
    Bookkeeper books;
};

TEST_F(Month, PlayingTwiceADayWorksForAMonth) { Live({.hours = {8, 19}, .levels = 3}); }
TEST_F(Month, PlayingAllDayWorksForAMonth) { Live({.hours = {7, 12, 16, 21}, .levels = 5}); }
TEST_F(Month, PlayingWorksAfterTwoWeeksAway) {
    Live({.hours = {20}, .levels = 3, .daysAway = {9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22}});
}

}  // namespace
}  // namespace Corvex
