#include <benchmark/benchmark.h>

#include <ranges>

#include <fmt/format.h>

#include "Tour.h"
#include "engine/graphics/Screen.h"
#include "game/Player.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/tutorials/FTUEManager.h"

using namespace Corvex;
using Engine::World;

namespace {

constexpr int frameCount = 15 * 60 * 60;
constexpr double slow = 8;   // a frame is slow if it takes more than 8 times as long as the median frame
constexpr int reportedCount = 10;

struct Frame {
    double work;   // in milliseconds
    int index;
    std::string place;
};

std::string GetPlace() {
    const std::string popups = Popup::PopupManager::IsNull() ? "" : Popup::PopupManager::GetInstance().GetStackedPopupNames();
    const std::string& scene = DataFramework::Get<ScreenObserver>()->GetCurrentSceneName();
    return popups.empty() ? scene : scene + ", " + popups;
}

// Plays like a new player for 15 minutes. Reports which frames take much longer than the median, because these would be
// dropped on a slow phone. Drawing is left out, because benchmarks draw with the CPU, and not with a graphics card.
void FirstMinutes(benchmark::State& state) {
    const NewPlayer account;
    AcceptTerms();
    FTUEManager::GetInstance()->areTutorialsEnabled = true;
    Engine::Screen::SetSize({750, 1334});
    World::Get().LoadScene("LoadingScene");
    Engine::Texture screen(750, 1334);
    Player player([] {});
    player.tell = [](const std::string&) {};
    Tour::isPaintingSkipped = true;
    std::vector<Frame> frames;
    for (auto _ : state) {
        for (int i = 0; i < frameCount; ++i) {
            player.Update();
            const double begin = GetWorkedMilliseconds();
            World::Get().Step(Tour::frame);
            Engine::Renderer::Draw(&screen, Engine::Painting::SaveEnergy);
            frames.push_back({GetWorkedMilliseconds() - begin, i, GetPlace()});
            if (Engine::Texture::IsPreloading()) std::this_thread::sleep_for(std::chrono::milliseconds(16));
        }
    }
    Tour::isPaintingSkipped = false;
    FTUEManager::GetInstance()->areTutorialsEnabled = false;   // benchmarks that run after this one can't play tutorials
    std::ranges::sort(frames, std::greater(), &Frame::work);
    const double median = frames[frames.size() / 2].work;
    const auto end = std::ranges::find_if(frames, [&](const Frame& frame) { return frame.work <= slow * median; });
    state.counters["slow_frames"] = static_cast<double>(end - frames.begin());
    state.counters["worst_ratio"] = frames.front().work / median;
    for (const Frame& frame : frames | std::views::take(reportedCount)) {
        fmt::print("{:6.1f} times the median frame, after {:5.1f} s: {}\n", frame.work / median, frame.index * Tour::frame,
                   frame.place);
    }
}
BENCHMARK(FirstMinutes)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
