#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"

namespace Engine {

// Each data folder stands for a phone. Phones that were used before device IDs existed get the ID of the machine.
TEST(DeviceIdTests, EachPhoneHasItsOwnIdExceptOldInstallations) {
    const auto root = Files::GetTemporaryFolder() / ("devices-" + std::to_string(getpid()));
    const auto before = Files::GetDataFolder();
    const auto ask = [&](const char* phone) {
        Files::SetDataFolder(root / phone);
        return Platform::GetDeviceId();
    };
    for (const char* phone : {"old", "other old"}) {
        std::filesystem::create_directories(root / phone);
        Files::Write(root / phone / "preferences.db", "");
    }
    const std::string old = ask("old"), first = ask("first");
    EXPECT_EQ(ask("other old"), old);
    EXPECT_NE(first, old);
    EXPECT_NE(ask("second"), first);
    EXPECT_EQ(ask("first"), first);

    std::filesystem::create_directories(root / "damaged");
    Files::Write(root / "damaged" / "device-id", "\xff\x01\n");
    EXPECT_EQ(ask("damaged").size(), first.size());
    Files::SetDataFolder(before);
    std::filesystem::remove_all(root);
}

}  // namespace Engine
