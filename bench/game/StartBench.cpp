#include <benchmark/benchmark.h>

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/World.h"
#include "services/Services.h"

namespace {

constexpr double frame = 1.0 / 60;

// From the first frame until the title offers to play, as the player waits for it: a frame takes 1/60 s, or its own work if
// that is more.
void StartUntilPlay(benchmark::State& state) {
    Engine::Log::SetPrinting(false);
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
            const auto play = world.Find("Menu/Title/Play");
            isReady = play && play->IsActive();
        }
        state.SetIterationTime(waited);
        state.counters["longest_frame_ms"] = longest * 1000;
    }
    Engine::World::Reset();
}
BENCHMARK(StartUntilPlay)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
