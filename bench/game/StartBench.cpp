#include <benchmark/benchmark.h>

#include <algorithm>
#include <thread>

#include "NewPlayer.h"

namespace {

constexpr double frame = 1.0 / 60;

// The time from the first frame until a new player can press "Play". The terms are already accepted. A frame takes 1/60 s,
// or its CPU time if that is longer.
void StartUntilPlay(benchmark::State& state) {
    Engine::Log::SetPrinting(false);
    const auto folder = std::filesystem::temp_directory_path() / fmt::format("start-bench-{}", getpid());
    Engine::Files::SetDataFolder(folder);
    Engine::World& world = Engine::World::Get();
    for (auto _ : state) {
        Engine::Clock::Resume();
        Services::Install();
        world.LoadScene("LoadingScene");
        double waited = 0, longest = 0;
        for (bool isReady = false; !isReady;) {
            const double start = Engine::Clock::GetRealtime();
            world.Step(frame);
            const double worked = Engine::Clock::GetRealtime() - start;
            waited += std::max(worked, frame);
            longest = std::max(longest, worked);
            std::this_thread::sleep_for(std::chrono::duration<double>(frame - worked));
            const auto player = Corvex::DataFramework::Find<Corvex::UserDataBehaviour>();
            if (player && player->IsInitialized()) Corvex::AcceptTerms();
            const auto play = world.Find("Menu/Title/Play");
            isReady = play && play->IsActive();
        }
        state.SetIterationTime(waited);
        state.counters["longest_frame_ms"] = longest * 1000;
    }
    Engine::World::Reset();
    Engine::Preferences::Close();
    std::filesystem::remove_all(folder);
}
BENCHMARK(StartUntilPlay)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
