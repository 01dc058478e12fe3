#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Resources.h"
#include "engine/scene/World.h"
#include "game/Lives.h"
#include "game/Play.h"
#include "game/Player.h"
#include "game/backend/BackendTroubles.h"
#include "game/content/ContentTroubles.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/FTUEManager.h"
#include "services/Services.h"

namespace Corvex {
namespace {

namespace fs = std::filesystem;
using enum Engine::NetworkReachability;

struct Connection {
    const char* name;
    Engine::NetworkReachability network;
    double bytesPerSecond;
};

fs::path GetBuilt(const std::string& folder) {
    const auto found = Engine::Resources::FindFolderBeside(folder);
    if (!found) throw std::runtime_error("the build has no folder " + folder + ": build all targets first");
    return *found;
}

// Plays from the first start until the first level is won, by taps. Only uses the files that players download. Returns 0 if
// everything works.
int PlayFirstLevel(const Connection& connection) {
    constexpr double timeout = 600;   // in seconds of game time
    constexpr double maxSecondsToTitle = 12;
    const bool isOffline = connection.network == NotReachable;
    std::vector<std::string> seen, errors;
    Engine::Log::AddListener([&](const std::string& message, const std::string&, Engine::LogType type) {
        const bool isExpected = isOffline && message.find("OfflineException") != message.npos;
        if (type != Engine::LogType::Log && type != Engine::LogType::Warning && !isExpected) errors.push_back(message);
    });
    Engine::Resources::SetFolders({GetBuilt("download") / "assets"});
    Engine::Files::SetDataFolder(Engine::Files::GetDataFolder() / connection.name);
    Engine::Random::Seed(1);
    Engine::Clock::Stop(std::chrono::sys_days(std::chrono::year(2027) / 1 / 11) + std::chrono::hours(18));
    Engine::Screen::SetSize(Engine::Canvas::referenceSize);
    Services::Install();
    Engine::Platform::SetNetworkReachability(connection.network);
    ContentTroubles::Get() = {.bytesPerSecond = connection.bytesPerSecond, .refused = isOffline ? 1.0f : 0};
    BackendTroubles::Get().refused = isOffline;
    FTUEManager::GetInstance()->areTutorialsEnabled = true;
    Engine::World::Get().LoadScene("LoadingScene");

    bool hasWon = false;
    Player player([] {});
    player.tell = [&](const std::string& now) { seen.push_back(now); };
    player.playsOn = [&] { return hasWon = GetPlayer().GetProgress().GetCurrentLevelNumber() > 1, !hasWon; };
    double time = 0, firstTap = 0;
    for (; !hasWon && time < timeout; time += Play::frame) {
        player.Update();
        Engine::World::Get().Step(Play::frame);
        if (firstTap == 0 && std::ranges::find(seen, "title") != seen.end()) firstTap = time;
    }
    EXPECT_TRUE(hasWon) << connection.name << ", " << Play::DescribeScreen();
    EXPECT_LT(firstTap, maxSecondsToTitle) << connection.name;
    EXPECT_THAT(seen, testing::Not(testing::Contains("PopupYesNo")))
        << connection.name << ": the game asked for a download that the first level doesn't need";
    EXPECT_THAT(errors, testing::IsEmpty()) << connection.name;
    return testing::Test::HasFailure();
}

TEST(Download, NewPlayersCanPlayOnAnyConnection) {
    for (const Connection& connection :
         {Connection{"a slow connection", ReachableViaLocalAreaNetwork, 50e3},
          Connection{"mobile data", ReachableViaCarrierDataNetwork, 50e3}, Connection{"no network", NotReachable, 0}}) {
        EXPECT_EQ(RunInChildProcess([&] { return PlayFirstLevel(connection); }), 0) << connection.name;
    }
}

// Starts the program itself. libfinger.so taps the button that accepts the terms, and then "Play".
TEST(Download, DownloadedProgramOpensTheMap) {
    const fs::path download = GetBuilt("download"), finger = GetBuilt("tests") / "libfinger.so";
    const fs::path phone = Engine::Files::GetDataFolder() / "phone";
    const pid_t game = fork();
    if (game == 0) {
        fs::current_path(download);
        setenv("LANTERN_HARBOR_DATA", phone.c_str(), 1);
        setenv("LANTERN_HARBOR_DEVELOPMENT", "1", 1);   // makes the game write analytics.txt
        setenv("LD_PRELOAD", finger.c_str(), 1);
        setenv("FINGER", "0.5,0.71 0.5,0.89", 1);
        execl("./lantern-harbor", "lantern-harbor", nullptr);
        _exit(127);
    }
    const auto hasOpened = [&] {
        const std::string notes = Engine::Files::Read(phone / "analytics.txt").value_or("");
        return notes.find("menuLoading.last=True") != notes.npos;
    };
    int status = 0;
    bool hasEnded = false;
    for (int i = 0; i < 1200 && !hasEnded && !hasOpened(); ++i) {
        usleep(100'000);
        hasEnded = waitpid(game, &status, WNOHANG) != 0;
    }
    EXPECT_TRUE(hasOpened()) << (hasEnded ? "the game ended with status " + std::to_string(status) : "the game is still running");
    if (hasEnded) return;
    kill(game, SIGKILL);
    waitpid(game, &status, 0);
}

}  // namespace
}  // namespace Corvex
