#include <unistd.h>

#include <filesystem>

#include <gtest/gtest.h>

#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "game/content/BackgroundWork.h"
#include "game/content/ContentTroubles.h"
#include "game/foundation/settings/PreferenceStoreExtension.h"
#include "game/state/storage/EncryptedJsonFileStorage.h"

namespace {

// What a test saves is no other's, and gone afterwards. It finds no network, unless it brings its own.
class OwnDataFolder : public testing::Environment {
public:
    void SetUp() override {
        std::filesystem::remove_all(folder);   // of a killed test that had the same number
        Engine::Files::SetDataFolder(folder);
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
        Corvex::BackgroundWork::holdsFrames = true;
        Corvex::ContentTroubles::Get().refused = 1;   // what lies among the sources is there at once
    }
    void TearDown() override {
        Corvex::EncryptedJsonFileStorage::Wait();
        Corvex::Extension::PreferenceStoreExtension::WaitForBackup();
        Engine::Preferences::Close();
        std::filesystem::remove_all(folder);
    }

private:
    std::filesystem::path folder = testing::TempDir() + "lantern-harbor-" + std::to_string(getpid());
};

const auto* environment = testing::AddGlobalTestEnvironment(new OwnDataFolder);

}  // namespace
