#include <benchmark/benchmark.h>

#include "engine/core/Log.h"
#include "engine/platform/Files.h"
#include "engine/scene/World.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "services/Services.h"

namespace Corvex {
namespace {

UserDataBehaviour& StartGame() {
    Engine::Log::SetPrinting(false);
    Engine::Files::SetDataFolder(std::filesystem::temp_directory_path() / "backend-bench");
    Services::Install();
    BackendTroubles::Get().delay = 0;   // many frames would pass during the usual delay, so that requests would time out
    DataFramework::GetInstance()->Init();
    const auto& loader = *DataFramework::Get<GameConfigLoader>();
    while (!loader.GetServerConfigurationsReceived()) Engine::World::Get().Step(0.02);
    for (int frame = 0; frame < 100; ++frame) Engine::World::Get().Step(0.02);   // the login and the first sync end
    return GetPlayer();
}

}  // namespace

// Fetching the configuration takes two frames: one for the built-in backend's answer, and one in which the game reads it.
static void FetchTheConfiguration(benchmark::State& state) {
    StartGame();
    GameConfigLoader& loader = *DataFramework::Get<GameConfigLoader>();
    for (auto _ : state) {
        bool isOver = false;
        loader.TryToGetConfiguration([&](bool) { isOver = true; });
        while (!isOver) Engine::World::Get().Step(0.02);
    }
}
BENCHMARK(FetchTheConfiguration)->Unit(benchmark::kMillisecond);

// Syncs the state of a player who has won 1000 levels.
static void SyncAPlayer(benchmark::State& state) {
    UserDataBehaviour& userData = StartGame();
    UserProgress& progress = userData.GetProgress();
    for (int level = 0; level < 1000; ++level) {
        LevelSetting& setting = progress.GetLevel({level / 60, level % 60});
        setting.SetStarCount(3);
        setting.SetMaxScore(10000 + level);
    }
    for (auto _ : state) {
        bool isOver = false;
        progress.GetLevel({0, 0}).SetMaxScore(static_cast<int>(state.iterations()) + 20000);
        userData.GetCloudSync().SyncProgress([&](CloudSync::Result) { isOver = true; });
        while (!isOver) Engine::World::Get().Step(0.02);
    }
}
BENCHMARK(SyncAPlayer)->Unit(benchmark::kMillisecond);

}  // namespace Corvex
