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

struct Line {
    const char* name;
    Engine::NetworkReachability network;
    double bytesPerSecond;
};

fs::path GetBuilt(const std::string& folder) {
    const auto found = Engine::Resources::FindFolderBeside(folder);
    if (!found) throw std::runtime_error("the build has no folder " + folder + ": all of it has to be built");
    return *found;
}

// From the first start until he has won a level, by taps. He finds what a store hands out, and nothing of the checkout.
int PlayFirstLevel(const Line& line) {
    constexpr double patience = 600;   // seconds of the game
    constexpr double untilPlay = 12;
    const bool isOffline = line.network == NotReachable;
    std::vector<std::string> met, errors;
    Engine::Log::AddListener([&](const std::string& message, const std::string&, Engine::LogType type) {
        const bool isExpected = isOffline && message.find("OfflineException") != message.npos;
        if (type != Engine::LogType::Log && type != Engine::LogType::Warning && !isExpected) errors.push_back(message);
    });
    Engine::Resources::SetFolders({GetBuilt("download") / "assets"});
    Engine::Files::SetDataFolder(Engine::Files::GetDataFolder() / line.name);
    Engine::Random::Seed(1);
    Engine::Clock::Stop(std::chrono::sys_days(std::chrono::year(2027) / 1 / 11) + std::chrono::hours(18));
    Engine::Screen::SetSize(Engine::Canvas::referenceSize);
    Services::Install();
    Engine::Platform::SetNetworkReachability(line.network);
    ContentTroubles::Get() = {.bytesPerSecond = line.bytesPerSecond, .refused = isOffline ? 1.0f : 0};
    BackendTroubles::Get().refused = isOffline;
    FTUEManager::GetInstance()->isTeaching = true;
    Engine::World::Get().LoadScene("LoadingScene");

    bool hasWon = false;
    Player player([] {});
    player.tell = [&](const std::string& now) { met.push_back(now); };
    player.playsOn = [&] { return hasWon = GetPlayer().GetProgress().GetCurrentLevelNumber() > 1, !hasWon; };
    double time = 0, firstTap = 0;
    for (; !hasWon && time < patience; time += Play::frame) {
        player.Update();
        Engine::World::Get().Step(Play::frame);
        if (firstTap == 0 && std::ranges::find(met, "title") != met.end()) firstTap = time;
    }
    EXPECT_TRUE(hasWon) << line.name << ", " << Play::DescribeScreen();
    EXPECT_LT(firstTap, untilPlay) << line.name;
    EXPECT_THAT(met, testing::Not(testing::Contains("PopupYesNo"))) << line.name << ": nothing has to be downloaded";
    EXPECT_THAT(errors, testing::IsEmpty()) << line.name;
    return testing::Test::HasFailure();
}

TEST(Download, LetsANewcomerPlayOnAnyLine) {
    for (const Line& line : {Line{"a slow line", ReachableViaLocalAreaNetwork, 50e3},
                             Line{"mobile data", ReachableViaCarrierDataNetwork, 50e3}, Line{"no network", NotReachable, 0}}) {
        EXPECT_EQ(RunApart([&] { return PlayFirstLevel(line); }), 0) << line.name;
    }
}

// The program itself, which somebody touches where the terms are accepted, and where "Play" is.
TEST(Download, HasAProgramThatOpensTheMap) {
    const fs::path download = GetBuilt("download"), finger = GetBuilt("tests") / "libfinger.so";
    const fs::path phone = Engine::Files::GetDataFolder() / "phone";
    const pid_t game = fork();
    if (game == 0) {
        fs::current_path(download);
        setenv("LANTERN_HARBOR_DATA", phone.c_str(), 1);
        setenv("LANTERN_HARBOR_DEVELOPMENT", "1", 1);   // it notes what happens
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
    EXPECT_TRUE(hasOpened()) << (hasEnded ? "it has ended with " + std::to_string(status) : "it still runs");
    if (hasEnded) return;
    kill(game, SIGKILL);
    waitpid(game, &status, 0);
}

}  // namespace
}  // namespace Corvex
