#include <benchmark/benchmark.h>

#include "PlayedLevel.h"
#include "WorkedTime.h"

using namespace Corvex::Zuzivaz;

namespace {

// Plays the first match before measuring, so that fonts, sounds and templates are already loaded.
template <class Act>
void MeasureFrames(benchmark::State& state, const Act& act) {
    PlayedLevel level;
    std::vector<double> frames;
    for (auto _ : state) {
        level.Play(5, [&] { level.Start(); });
        level.Play(2, [&] { level.Match(); });
        level.frames.clear();
        act(level);
        frames.insert(frames.end(), level.frames.begin(), level.frames.end());
    }
    Corvex::ReportFrames(state, std::move(frames));
}

void PlayLevelStart(benchmark::State& state) {
    MeasureFrames(state, [](PlayedLevel& level) { level.Play(5, [&] { level.Start(); }); });
}
void PlayMatch(benchmark::State& state) {
    MeasureFrames(state, [](PlayedLevel& level) { level.Play(2, [&] { level.Match(); }); });
}
void PlayShuffle(benchmark::State& state) {
    MeasureFrames(state, [](PlayedLevel& level) {
        level.Play(10, [&] { level.controller->OnSpecialButtonClicked(SpecialType::Shuffle); });
    });
}
void PlayBomb(benchmark::State& state) {
    MeasureFrames(state, [](PlayedLevel& level) {
        level.Play(5, [&] { level.controller->OnSpecialButtonClicked(SpecialType::Bomb); });
    });
}
BENCHMARK(PlayLevelStart)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(PlayMatch)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(PlayShuffle)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(PlayBomb)->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace
