#pragma once

#include <unistd.h>

#include <filesystem>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/World.h"
#include "game/content/BackgroundWork.h"
#include "game/content/ContentTroubles.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "services/Services.h"

namespace Corvex {

inline void AcceptTerms() {   // so that the title screen doesn't wait for the player
    auto& settings = GetPlayer().GetSettings();
    settings.SetLastAcknowledgedToS(1);
    settings.SetLastAcknowledgedPrivacy(1);
    settings.SetLastAcknowledgedSummary(1);
}

// Starts the game for a new player. Frames must be stepped by hand. Pictures of cities are loaded at once, as on a phone
// that has already downloaded them. Otherwise, levels would be measured without their background.
class NewPlayer {
public:
    NewPlayer() {
        Engine::Log::SetPrinting(false);
        Engine::Clock::Stop();
        Engine::Files::SetDataFolder(folder);
        Services::Install();
        ContentTroubles::Get().refused = 1;
        BackgroundWork::blocksFrames = true;
        DataFramework::GetInstance()->Init();
        const auto isReady = [] {
            return GetPlayer().IsInitialized() &&
                   DataFramework::Get<ZuzivazAddressableManager>()->IsInitialized();
        };
        while (!isReady()) Engine::World::Get().Step(1.0 / 60);
    }

    ~NewPlayer() {
        Engine::World::Reset();
        Engine::Preferences::Close();
        std::filesystem::remove_all(folder);
        ContentTroubles::Get() = {};
        BackgroundWork::blocksFrames = false;
    }

private:
    std::filesystem::path folder = std::filesystem::temp_directory_path() / fmt::format("harbor-bench-{}", getpid());
};

}  // namespace Corvex
