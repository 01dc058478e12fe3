#include <benchmark/benchmark.h>

#include "Tour.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Screen.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"

using namespace Corvex;

namespace {

constexpr double slowFrame = 8;   // in milliseconds

bool IsTileSeen() {
    const float top = Engine::Screen::GetSize().y;
    const auto& board = Zuzivaz::ZuzivazSceneManager::GetInstance().GetGameController();
    return std::ranges::any_of(board.GetView()->GetTilesInPlay(), [top](const auto& tile) {
        return Engine::Camera::GetMain()->WorldToScreen(tile->GetTransform().GetPosition()).y < top;
    });
}

// The time from "Play" until the player sees tiles. A frame takes 1/60 s, or its CPU time if that is longer. Drawing is
// left out, because benchmarks draw with the CPU, and not with a graphics card.
void PlayUntilTiles(benchmark::State& state) {
    std::vector<double> waits, slows;
    for (auto _ : state) {
        Tour tour;
        tour.OpenMap(0);
        tour.ChooseLevel();
        Tour::isPaintingSkipped = tour.isInTime = true;
        tour.works.clear();
        const auto curtain = Engine::World::Get().Find("SceneTransition");
        const auto isOpening = [&] { return curtain->GetComponent<Engine::Animator>()->GetState() == "BushesOut"; };
        const auto getWait = [&](double wait = 0) {
            for (const double work : tour.works) wait += std::max(work, Tour::frame * 1000);
            return wait;
        };
        tour.PressPlay();
        tour.StepUntil([&] { return curtain->IsActive(); });
        const double closes = getWait();
        tour.StepUntil(isOpening);
        const double opens = getWait();
        tour.StepUntil(IsTileSeen);
        Tour::isPaintingSkipped = false;
        waits.push_back(getWait());
        double inSlowFrames = 0;
        for (const double work : tour.works) inSlowFrames += work > slowFrame ? work : 0;
        slows.push_back(inSlowFrames);
        state.counters["closes_ms"] = closes;
        state.counters["opens_ms"] = opens;
    }
    state.counters["tiles_ms"] = std::ranges::min(waits);
    state.counters["in_slow_frames_ms"] = std::ranges::min(slows);
}
BENCHMARK(PlayUntilTiles)->Iterations(3)->Unit(benchmark::kMillisecond);

}  // namespace
