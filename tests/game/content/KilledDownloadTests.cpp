#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <thread>

#include "engine/platform/Files.h"
#include "engine/scene/World.h"
#include "game/content/AddressableManager.h"
#include "game/content/ContentTroubles.h"
#include "game/content/RuntimeAddressables.h"
#include "game/foundation/hub/DataFramework.h"
#include "services/Services.h"

namespace Corvex {
namespace {

namespace fs = std::filesystem;

void StepUntil(const std::function<bool()>& isReached) {
    while (!isReached()) {
        Engine::World::Get().Step();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

// Downloads Venice in a child process, and returns its process ID.
pid_t FetchVenice(double bytesPerSecond) {
    const pid_t child = fork();
    if (child != 0) return child;
    ContentTroubles::Get() = {.bytesPerSecond = bytesPerSecond};
    Services::Install();
    DataFramework::GetInstance()->Init();
    const auto manager = DataFramework::Get<AddressableManager>();
    StepUntil([&] { return manager->IsInitialized(); });
    const auto download = manager->CacheBundles({std::make_shared<CityAddressable>("Venice")}, 0);
    StepUntil([&] { return !download || download->IsDone(); });
    _exit(0);
}

bool HasFiles(const fs::path& folder) {
    std::error_code error;
    return fs::recursive_directory_iterator(folder, error) != fs::recursive_directory_iterator();
}

}  // namespace

// The child process is killed once during the download, and once while unpacking. This process must have no threads,
// because they would be missing after fork().
TEST(KilledDownload, KilledDownloadContinuesWithoutLeftovers) {
    const fs::path folder = fs::temp_directory_path() / fmt::format("killed-download-{}", getpid());
    const fs::path content = folder / "content";
    Engine::Files::SetDataFolder(folder);
    for (const auto& [moment, bytesPerSecond] : {std::pair("parts", 1e6), std::pair("aside", 0.0)}) {
        const pid_t child = FetchVenice(bytesPerSecond);
        for (int i = 0; i < 200'000 && !HasFiles(content / moment); ++i) usleep(100);
        kill(child, SIGKILL);
        int status = 0;
        waitpid(child, &status, 0);
        EXPECT_TRUE(WIFSIGNALED(status)) << moment;
        EXPECT_TRUE(HasFiles(content / moment)) << moment;
    }
    int status = -1;
    waitpid(FetchVenice(0), &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_TRUE(HasFiles(content / "packages/venice"));
    EXPECT_FALSE(HasFiles(content / "parts"));
    EXPECT_FALSE(HasFiles(content / "aside"));
    fs::remove_all(folder);
}

}  // namespace Corvex
