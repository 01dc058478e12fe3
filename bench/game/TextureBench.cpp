#include <benchmark/benchmark.h>

#include "Tour.h"

using namespace Corvex;
using Engine::Texture;

namespace {

constexpr int cityCount = 4;

// Measures the texture memory of levels and maps. Compares the level that needs the most memory with the level of the
// first city.
void TextureMemory(benchmark::State& state) {
    const auto toMegabytes = [](std::size_t bytes) { return static_cast<double>(bytes) / (1 << 20); };
    for (auto _ : state) {
        Tour tour(4);
        std::size_t first = 0, largest = 0, map = 0;
        for (int city = 0; city < cityCount; ++city) {
            tour.OpenMap(city);
            Texture::DropUnseen();
            tour.Step(4);
            map = std::max(map, Texture::GetLoadedBytes());

            tour.ChooseLevel();
            tour.PressPlay();
            tour.StepUntil([] { return !Zuzivaz::ZuzivazSceneManager::IsNull(); });
            tour.Step(1200);
            const std::size_t loaded = Texture::GetLoadedBytes();
            if (city == 0) first = loaded;
            largest = std::max(largest, loaded);
        }
        state.counters["first_MB"] = toMegabytes(first);
        state.counters["map_MB"] = toMegabytes(map);
        state.counters["ratio"] = static_cast<double>(largest) / static_cast<double>(first);
    }
}
BENCHMARK(TextureMemory)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
