#include <benchmark/benchmark.h>

#include <time.h>

#include <algorithm>
#include <filesystem>
#include <thread>

#include "engine/core/Log.h"
#include "engine/platform/Files.h"
#include "engine/scene/World.h"
#include "game/backend/GameConfigLoader.h"
#include "game/content/RuntimeAddressables.h"
#include "game/foundation/hub/DataFramework.h"
#include "services/Services.h"

namespace {

using Corvex::AddressableManager;
using Corvex::DataFramework;
using Engine::World;

// CPU time of this thread, in seconds.
double GetOwnWork() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

// Downloads, checks, unpacks and reads a city while the game is running. Reports the longest frame.
void DownloadCity(benchmark::State& state) {
    Engine::Log::SetPrinting(false);
    Services::Install();
    std::filesystem::remove_all(Engine::Files::GetDataFolder() / "content");
    DataFramework::GetInstance()->Init();
    const auto manager = DataFramework::Get<AddressableManager>();
    const auto configuration = DataFramework::Get<Corvex::GameConfigLoader>();
    while (!manager->IsInitialized() || !configuration->GetServerConfigurationsReceived()) World::Get().Step();

    double longest = 0;
    for (auto _ : state) {
        bool isRead = false;
        const Corvex::RuntimeCityAddressable city("Venice");
        const auto download = manager->CacheBundles({std::make_shared<Corvex::CityAddressable>("Venice")}, 0);
        city.GetDataAsync([&](const auto&) { isRead = true; },
                          [&] { state.SkipWithError("the download has failed"), isRead = true; });
        while (!isRead || !download->IsDone()) {
            const double start = GetOwnWork();
            World::Get().Step();
            const double worked = GetOwnWork() - start;
            longest = std::max(longest, worked);
            std::this_thread::sleep_for(std::chrono::duration<double>(1.0 / 60 - worked));
        }
    }
    state.counters["longest_frame_ms"] = longest * 1000;
    World::Reset();
}
BENCHMARK(DownloadCity)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
