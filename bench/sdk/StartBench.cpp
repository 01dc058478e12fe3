#include <benchmark/benchmark.h>

#include "engine/platform/Files.h"
#include "engine/scene/World.h"
#include "sdk/common/injection/CommonInjector.h"
#include "sdk/common/logging/Logger.h"

using namespace Vantor::CommonSdk;

// The loading screen waits while the SDKs start. In this benchmark, 100 log entries of the last run are still unsent.
static void StartWithAHundredLogEntries(benchmark::State& state) {
    Engine::Files::SetDataFolder(std::filesystem::temp_directory_path() / "sdk-bench");
    const auto start = [] {
        Scope::ResetDefault();
        const auto settings = CommonSettings::Create("com.example.game");
        settings->logServiceEnabled = true;
        EngineCommonService::Init(settings);
        LoggerManager::RemoveWriter("Engine");
        LoggerManager::SetDefaultLogLevel(LogLevel::Error, "Service");
    };
    const Logger& log = LoggerManager::GetLogger("Game");
    start();
    for (auto _ : state) {
        state.PauseTiming();
        for (int i = 0; i < 100; ++i) log.Error("a line of usual length, number " + std::to_string(i));
        Engine::World::Get().SetPaused(true);
        LoggerManager::RemoveWriter("Service");
        const auto folder = EngineCommonService::GetServices()->settings->applicationDataPath / "Logger";
        const std::filesystem::recursive_directory_iterator files(folder);
        state.counters["files"] = static_cast<double>(std::distance(begin(files), end(files)));
        Engine::World::Reset();
        state.ResumeTiming();
        start();
    }
    std::filesystem::remove_all(Engine::Files::GetDataFolder());
}
BENCHMARK(StartWithAHundredLogEntries)->Unit(benchmark::kMillisecond)->Iterations(20);
