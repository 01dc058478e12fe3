#include <benchmark/benchmark.h>

#include "Allocations.h"
#include "NewPlayer.h"
#include "WorkedTime.h"
#include "engine/core/Log.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/World.h"
#include "game/backend/GameConfigLoader.h"
#include "game/backend/records/ClubRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/words/BoostTypes.h"
#include "game/words/TileTypes.h"

namespace Corvex {
namespace {

void Prepare() {
    Engine::Log::SetPrinting(false);
    Engine::Files::SetDataFolder(std::filesystem::temp_directory_path() / "config-bench");
    Engine::World::Reset();
}

// Reads the configuration from the game's own files.
void ReadDocuments(benchmark::State& state) {
    Prepare();
    for (auto _ : state) {
        state.PauseTiming();
        Engine::World::Reset();
        Engine::Preferences::Delete("gameVersion");   // makes the game read its own files, as after an update
        Engine::SceneObject& object = Engine::SceneObject::Create("Hub");
        object.AddComponent<DataFramework>();
        state.ResumeTiming();
        object.AddComponent<GameConfigBehaviour>();
    }
}
BENCHMARK(ReadDocuments)->Unit(benchmark::kMillisecond);

// Measures the longest frame while the game receives the configuration, which happens after each level: once for a new
// configuration, and once for an unchanged one.
void ReceiveDocuments(benchmark::State& state) {
    const NewPlayer player;
    const auto config = DataFramework::Get<GameConfigBehaviour>();
    const auto loader = DataFramework::Get<GameConfigLoader>();
    double sum[2] = {};
    for (auto _ : state) {
        for (const bool isSame : {false, true}) {
            if (!isSame) config->UpdateGameConfiguration("");
            bool hasEnded = false;
            while (loader->IsGettingConfiguration()) Engine::World::Get().Step(1.0 / 60);
            loader->TryToGetConfiguration([&](bool) { hasEnded = true; });
            double longestFrame = 0;
            while (!hasEnded) {
                const double begin = GetWorkedMilliseconds();
                Engine::World::Get().Step(1.0 / 60);
                longestFrame = std::max(longestFrame, GetWorkedMilliseconds() - begin);
            }
            sum[isSame] += longestFrame;
        }
    }
    state.counters["replaced_ms"] = sum[0] / static_cast<double>(state.iterations());
    state.counters["same_ms"] = sum[1] / static_cast<double>(state.iterations());
}
BENCHMARK(ReceiveDocuments)->Iterations(20)->Unit(benchmark::kMillisecond);

// Asks for everything that a level needs from the configuration. Some of the answers depend on the player.
void ReadLevelConfiguration(benchmark::State& state) {
    Prepare();
    const auto config = DataFramework::Get<GameConfigBehaviour>();
    for (int frame = 0; frame < 5; ++frame) Engine::World::Get().Step(0.02);
    GameConfigurationWrapper& document = *config->GetGameConfiguration();
    const auto ask = [&] {
        benchmark::DoNotOptimize(config->GetConfigValue(&ConfigurationDelta::removeAdsDays));
        benchmark::DoNotOptimize(document.GetAbsoluteLevelIndex({1, 17}));
        benchmark::DoNotOptimize(document.GetCity(1)->GetAcquirableCollectablesForLevel(17).size());
        benchmark::DoNotOptimize(document.GetDifficultyTuningCurve(78));
        benchmark::DoNotOptimize(document.GetLowPossibleMatchIndicatorData());
        benchmark::DoNotOptimize(document.GetOOMWithExtraBoosterConfig());
        benchmark::DoNotOptimize(document.GetPLBSegmented());
        benchmark::DoNotOptimize(document.GetWatermark(80));
        benchmark::DoNotOptimize(document.GetAmountCapForPowerUp(Zuzivaz::SpecialType::Hint));
        benchmark::DoNotOptimize(document.GetGoldValue(GoodType::PowerUpHint, 1));
        benchmark::DoNotOptimize(document.consumablesConfiguration.boostBombs.tileCount);
    };
    ask();   // fills the caches
    Allocations allocations(state);
    for (auto _ : state) ask();
}
BENCHMARK(ReadLevelConfiguration);

}  // namespace
}  // namespace Corvex
