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

inline void AcceptTerms() {   // else the title asks for it, and waits
    auto& settings = GetPlayer().GetSettings();
    settings.SetLastAcknowledgedToS(1);
    settings.SetLastAcknowledgedPrivacy(1);
    settings.SetLastAcknowledgedSummary(1);
}

// Somebody who plays for the first time, in frames that are stepped by hand. The cities' pictures are there as soon as
// they are asked for, as on a phone that has them: else a level would be measured without its background.
class NewPlayer {
public:
    NewPlayer() {
        Engine::Log::SetPrinting(false);
        Engine::Clock::Stop();
        Engine::Files::SetDataFolder(folder);
        Services::Install();
        ContentTroubles::Get().refused = 1;
        BackgroundWork::holdsFrames = true;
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
        BackgroundWork::holdsFrames = false;
    }

private:
    std::filesystem::path folder = std::filesystem::temp_directory_path() / fmt::format("harbor-bench-{}", getpid());
};

}  // namespace Corvex
