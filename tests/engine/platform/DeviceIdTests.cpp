#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"

namespace Engine {

// Each data folder stands for a phone.
TEST(DeviceIdTests, EachPhoneHasItsOwnId) {
    const auto root = Files::GetTemporaryFolder() / ("devices-" + std::to_string(getpid()));
    const auto before = Files::GetDataFolder();
    const auto ask = [&](const char* phone) {
        Files::SetDataFolder(root / phone);
        return Platform::GetDeviceId();
    };
    const std::string first = ask("first");
    EXPECT_NE(ask("second"), first);
    EXPECT_EQ(ask("first"), first);

    std::filesystem::create_directories(root / "damaged");
    Files::Write(root / "damaged" / "device-id", "\xff\x01\n");
    EXPECT_EQ(ask("damaged").size(), first.size());
    Files::SetDataFolder(before);
    std::filesystem::remove_all(root);
}

}  // namespace Engine
