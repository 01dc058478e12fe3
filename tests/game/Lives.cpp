#include "game/Lives.h"

#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>

#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/World.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/settings/PreferenceStoreExtension.h"
#include "game/state/storage/EncryptedJsonFileStorage.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "services/Services.h"

namespace Corvex {

int RunInChildProcess(const std::function<int()>& life) {
    const pid_t child = fork();
    if (child == 0) {
        const int result = life();
        std::fflush(nullptr);   // _exit() wouldn't print failures
        _exit(result);
    }
    int status = 0;
    waitpid(child, &status, 0);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
}

bool RunUntilKilled(const std::function<void()>& life) {
    return RunInChildProcess([&] { return life(), 1; }) == -SIGKILL;
}

void StartGame(Engine::UtcTime now) {
    Engine::Clock::Stop(now);
    Engine::Screen::SetSize(Engine::Canvas::referenceSize);
    Services::Install();
    DataFramework::GetInstance()->Init();
    while (!GetPlayer().IsInitialized() || !DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived() ||
           !DataFramework::Get<AWSCognitoLambda>()->HasSeenServer()) {
        Engine::World::Get().Step(0.05);
    }
}

void EndGame() {
    Engine::World::Reset();
    EncryptedJsonFileStorage::Wait();
    Extension::PreferenceStoreExtension::WaitForBackup();
    Engine::Preferences::Close();
}

SavedGame::SavedGame() : copy(Engine::Files::GetDataFolder() += "-copy") {
    GetPlayer().SaveNow();
    EncryptedJsonFileStorage::Wait();
    Extension::PreferenceStoreExtension::WaitForBackup();
    Engine::Preferences::Flush();
    std::filesystem::remove_all(copy);
    std::filesystem::copy(Engine::Files::GetDataFolder(), copy, std::filesystem::copy_options::recursive);
}
SavedGame::~SavedGame() { std::filesystem::remove_all(copy); }

void SavedGame::Restore() const {
    std::filesystem::remove_all(Engine::Files::GetDataFolder());
    std::filesystem::copy(copy, Engine::Files::GetDataFolder(), std::filesystem::copy_options::recursive);
}

}  // namespace Corvex
