#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/core/Clock.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/World.h"
#include "game/Play.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/settings/PreferenceStoreExtension.h"
#include "game/logins/LoginTroubles.h"
#include "game/state/storage/EncryptedJsonFileStorage.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/store/purchases/IAPHandler.h"
#include "services/Services.h"

namespace Corvex {

// Tests the whole game on several phones. The phones are used in turn, and share the backend and all other services.
class PhonesTest : public testing::Test {
protected:
    PhonesTest() {
        Engine::Clock::Stop();
        std::filesystem::remove_all(root);
        setenv("LANTERN_HARBOR_SERVICES", (root / "services").c_str(), 1);
    }
    ~PhonesTest() override {
        LoginTroubles::Get() = {};
        PutAway();
        unsetenv("LANTERN_HARBOR_SERVICES");
        std::error_code ignored;   // another thread may still be renaming a file
        for (int tries = 0; tries < 10 && std::filesystem::remove_all(root, ignored) != 0;) ++tries;
    }

    // Starts the game on `phone`, without waiting for the backend.
    virtual void TurnOn(const std::string& phone) {
        PutAway();
        Engine::Files::SetDataFolder(root / phone);
        Services::Install();
        DataFramework::GetInstance()->Init();
    }
    void Use(const std::string& phone) {   // starts the game, and waits until the configuration and the store are ready
        TurnOn(phone);
        ASSERT_TRUE(StepUntil([] {
            return DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived() && IAPHandler::IsInitialized();
        }));
        Settle();
    }
    void Win(int level) {
        GetPlayer().GetProgress().SetMaxLevel(level);
        GetPlayer().GetConsumables().SetGold(level * 100);
        Sync();
    }
    // Shows a page of the menu without the menu around it, to a player with 30 won levels.
    template <class Page>
    Engine::Handle<Page> ShowPage(std::string_view name) {
        Engine::Screen::SetSize(Engine::Canvas::referenceSize);
        GetPlayer().GetProgress().SetMaxEngagedLevel(31);
        Win(30);
        Engine::SceneObject& camera = Engine::SceneObject::Create("Camera");
        camera.SetTag("MainCamera");
        camera.AddComponent<Engine::Camera>();
        Engine::SceneObject& canvas = Engine::SceneObject::Create("Canvas");
        canvas.AddComponent<Engine::Canvas>();
        const auto page = Engine::SceneObject::Instantiate(name, &canvas.GetTransform()).GetComponent<Page>();
        Play::For(1);
        page->OnScreenScrolledIn();
        Play::For(1);
        return page;
    }
    static void Sync() {
        GetPlayer().SyncWithServer(true);
        Settle();
    }
    static void Settle() {
        Play::For(1.2);
        StepUntil([] { return !GetPlayer().GetCloudSync().IsSyncing(); });
    }

    static int GetLevel() { return GetPlayer().GetProgress().GetMaxLevel(); }
    static int GetGold() { return GetPlayer().GetConsumables().GetGold(); }

    static bool StepUntil(const std::function<bool()>& condition) { return Play::Happens(condition, 12); }

    // Ends the game, and waits until it is saved. That may take a while on a slow disk.
    static void PutAway() {
        Engine::World::Reset();
        EncryptedJsonFileStorage::Wait();
        Extension::PreferenceStoreExtension::WaitForBackup();
        Engine::Preferences::Close();
    }

    const std::filesystem::path root = Engine::Files::GetTemporaryFolder() / ("phones-" + std::to_string(getpid()));
};

}  // namespace Corvex
