#include <benchmark/benchmark.h>

#include "game/board/content/LevelData.h"
#include "game/board/sampling/SampleResult.h"
#include "game/board/sampling/Sampler.h"
#include "game/board/sampling/SamplerLogic.h"

using namespace Corvex::Zuzivaz;

// A level with 120 tiles in five layers. Each layer is smaller than the one below.
static LevelData MakePyramid() {
    LevelData level;
    for (int z = 0, columns = 8, rows = 6; z < 5; ++z, --columns, --rows) {
        for (int i = 0; i < columns * rows; ++i) {
            const TileBounds bounds(z + i % columns * 2, z + i / columns * 2, z, 2, 2, 1);
            level.tileData.push_back({bounds, FaceType::Random, StoneType::None, 0});
        }
    }
    level.tileData.resize(120);
    level.tilesDefinition = {.dots = 36, .bamboo = 36, .characters = 24, .winds = 16, .dragons = 0};
    return level;
}

static void BuildABoard(benchmark::State& state) {
    LevelData level = MakePyramid();
    std::int32_t seed = 0;
    for (auto _ : state) benchmark::DoNotOptimize(GameModel(level, {.seed = ++seed}));
}
BENCHMARK(BuildABoard)->Unit(benchmark::kMicrosecond);

static void PlayABoard(benchmark::State& state) {
    const LevelData level = MakePyramid();
    const Sampling::DumbSamplerLogic logic;
    const Sampling::Sampler sampler(level, logic, true);
    constexpr int plays = 1000;
    for (auto _ : state) state.counters["won"] = sampler.Sample(1, plays).GetWinChance();
    state.counters["plays"] = benchmark::Counter(plays, benchmark::Counter::kIsIterationInvariantRate);
}
BENCHMARK(PlayABoard)->Unit(benchmark::kMillisecond);
