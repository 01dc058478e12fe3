#include <benchmark/benchmark.h>

#include <numeric>

#include "Tour.h"
#include "engine/graphics/Screen.h"
#include "game/Player.h"
#include "game/tutorials/FTUEManager.h"

using namespace Corvex;
using Engine::World;

namespace {

constexpr int frameCount = 15 * 60 * 60;
constexpr double slow = 8;   // milliseconds

// What a new player sees in his first quarter of an hour, and how long the game itself works for the frames that come late on a
// cheap phone: a painter in software isn't counted.
void FirstMinutes(benchmark::State& state) {
    const NewPlayer account;
    AcceptTerms();
    FTUEManager::GetInstance()->isTeaching = true;
    Engine::Screen::SetSize({750, 1334});
    World::Get().LoadScene("LoadingScene");
    Engine::Texture screen(750, 1334);
    Player player([] {});
    player.tell = [](const std::string&) {};
    Tour::isPaintingSkipped = true;
    std::vector<double> works;
    for (auto _ : state) {
        for (int i = 0; i < frameCount; ++i) {
            player.Update();
            const double begin = GetWorkedMilliseconds();
            World::Get().Step(Tour::frame);
            Engine::Renderer::Draw(&screen, Engine::Painting::Needed);
            works.push_back(GetWorkedMilliseconds() - begin);
            if (Engine::Texture::IsLoadingAhead()) std::this_thread::sleep_for(std::chrono::milliseconds(16));
        }
    }
    Tour::isPaintingSkipped = false;
    std::ranges::sort(works, std::greater());
    const auto end = std::ranges::find_if(works, [](double work) { return work <= slow; });
    state.counters["slow_frames"] = static_cast<double>(end - works.begin());
    state.counters["in_slow_frames_ms"] = std::accumulate(works.begin(), end, 0.0);
    state.counters["worst_ms"] = works.front();
}
BENCHMARK(FirstMinutes)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
