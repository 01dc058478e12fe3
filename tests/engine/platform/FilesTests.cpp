#include "engine/platform/Files.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <thread>

namespace Engine {

TEST(Files, FilesAreWrittenCompletelyOrNotAtAll) {
    Files::SetDataFolder(testing::TempDir() + "lantern-harbor-files-" + std::to_string(getpid()));
    const auto path = Files::GetDataFolder() / "a.txt";
    std::filesystem::remove(path);
    EXPECT_EQ(Files::Read(path), std::nullopt);

    const std::string one(100000, '1'), two(200000, '2');
    std::thread writer([&] {
        for (int i = 0; i < 50; ++i) Files::Write(path, one);
    });
    for (int i = 0; i < 50; ++i) {
        Files::Write(path, two);
        const auto bytes = Files::Read(path);
        EXPECT_TRUE(bytes == one || bytes == two);
    }
    writer.join();

    EXPECT_THROW(Files::Write(path / "b.txt", one), std::runtime_error);
    const auto folder = std::filesystem::directory_iterator(Files::GetDataFolder());
    EXPECT_EQ(std::distance(begin(folder), end(folder)), 1);
    std::filesystem::remove_all(Files::GetDataFolder());
}

TEST(Files, DataFolderBelongsToOneProcessAtATime) {
    Files::SetDataFolder(testing::TempDir() + "lantern-harbor-claim-" + std::to_string(getpid()));
    int isReady[2] = {};
    ASSERT_EQ(pipe(isReady), 0);
    const pid_t other = fork();
    if (other == 0) {
        const bool isClaimed = Files::ClaimDataFolder();
        if (write(isReady[1], &isClaimed, 1) == 1) pause();
        _exit(1);
    }
    bool isClaimed = false;
    EXPECT_EQ(read(isReady[0], &isClaimed, 1), 1);
    EXPECT_TRUE(isClaimed);
    const auto selfie = Files::GetTemporaryFolder() / "selfie.png";
    Files::Write(selfie, "shared");
    EXPECT_FALSE(Files::ClaimDataFolder());
    EXPECT_TRUE(std::filesystem::exists(selfie));
    kill(other, SIGKILL);
    waitpid(other, nullptr, 0);
    EXPECT_TRUE(Files::ClaimDataFolder());
    EXPECT_FALSE(std::filesystem::exists(selfie)) << "claiming the folder must delete old temporary files";
    EXPECT_TRUE(Files::ClaimDataFolder()) << "claiming the folder again must succeed";
    std::filesystem::remove_all(Files::GetDataFolder());
}

}  // namespace Engine
