#include <unistd.h>

#include <filesystem>

#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/World.h"
#include "game/ads/consent/IConsentPlatform.h"
#include "game/ads/network/IAdNetwork.h"
#include "game/analytics/sinks/IAdjust.h"
#include "game/analytics/sinks/IFacebookEvents.h"
#include "game/analytics/sinks/IFirebase.h"
#include "game/backend/signin/ISocialLogin.h"
#include "game/content/BackgroundWork.h"
#include "game/content/ContentTroubles.h"
#include "game/device/AndroidPermissionsManager.h"
#include "game/device/IFrontCamera.h"
#include "game/device/IShareSheet.h"
#include "game/device/LocalNotificationHandler.h"
#include "game/foundation/logging/LoggerCrashlytics.h"
#include "game/foundation/settings/PreferenceStoreExtension.h"
#include "game/logins/IFacebookSdk.h"
#include "game/logins/IGoogleSignIn.h"
#include "game/popups/rating/IReviewService.h"
#include "game/popups/support/ISupportDesk.h"
#include "game/state/storage/EncryptedJsonFileStorage.h"
#include "game/store/purchases/IStore.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {
namespace {

template <class... Service>
void Remove() {
    ((Service::instance = nullptr), ...);
}

// Gives each test its own data folder, and turns off the network. After the test, deletes the folder, the scene and all services,
// and lets the clock run again.
class OwnDataFolder : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        std::filesystem::remove_all(folder);   // left over from a killed test with the same process ID
        Engine::Files::SetDataFolder(folder);
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
        BackgroundWork::blocksFrames = true;
        ContentTroubles::Get() = {.refused = 1};   // no server for content, so the game uses its built-in content
    }
    void OnTestEnd(const testing::TestInfo&) override {
        FTUEManager::GetInstance()->EndFTUE();
        FTUEManager::GetInstance()->areTutorialsEnabled = false;
        Engine::World::Reset();
        Engine::Clock::Resume();
        Remove<Ads::IAdNetwork, IAdjust, IConsentPlatform, ICrashReporter, IFacebookEvents, IFacebookSdk, IFirebase,
               IFrontCamera, IGamesService, IGoogleSignIn, IPermissionService, IReviewService, IShareSheet, IStore,
               ISupportDesk, LNS::ILocalNotificationService>();
        EncryptedJsonFileStorage::Wait();
        Extension::PreferenceStoreExtension::WaitForBackup();
        Engine::Preferences::Close();
        std::filesystem::remove_all(folder);
    }

    const std::filesystem::path folder = testing::TempDir() + "lantern-harbor-" + std::to_string(getpid());
};

const bool isListening = (testing::UnitTest::GetInstance()->listeners().Append(new OwnDataFolder), true);

}  // namespace
}  // namespace Corvex
