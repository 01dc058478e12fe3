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

double GetOwnWork() {   // seconds of this thread alone
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

// A city comes from its host, is checked, unpacked and read while the game goes on: how much of a frame that takes.
void BringACity(benchmark::State& state) {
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
        city.GetDataAsync([&](const auto&) { isRead = true; }, [&] { state.SkipWithError("it can't be had"), isRead = true; });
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
BENCHMARK(BringACity)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
