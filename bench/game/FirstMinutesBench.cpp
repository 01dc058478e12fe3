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
constexpr double slow = 8;   // times as long as most frames
constexpr int toldCount = 10;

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

// What a new player sees in his first quarter of an hour, and for which frames the game itself works much longer than for most,
// so that they come late on a cheap phone: a painter in software isn't counted. What most frames take is of this machine,
// and of this run. The longest are told, with their place.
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
    std::vector<Frame> frames;
    for (auto _ : state) {
        for (int i = 0; i < frameCount; ++i) {
            player.Update();
            const double begin = GetWorkedMilliseconds();
            World::Get().Step(Tour::frame);
            Engine::Renderer::Draw(&screen, Engine::Painting::Needed);
            frames.push_back({GetWorkedMilliseconds() - begin, i, GetPlace()});
            if (Engine::Texture::IsLoadingAhead()) std::this_thread::sleep_for(std::chrono::milliseconds(16));
        }
    }
    Tour::isPaintingSkipped = false;
    FTUEManager::GetInstance()->isTeaching = false;   // nobody taps in the tours that follow
    std::ranges::sort(frames, std::greater(), &Frame::work);
    const double usual = frames[frames.size() / 2].work;
    const auto end = std::ranges::find_if(frames, [&](const Frame& frame) { return frame.work <= slow * usual; });
    state.counters["slow_frames"] = static_cast<double>(end - frames.begin());
    state.counters["worst_ratio"] = frames.front().work / usual;
    for (const Frame& frame : frames | std::views::take(toldCount)) {
        fmt::print("{:6.1f} times the usual frame, after {:5.1f} s: {}\n", frame.work / usual, frame.index * Tour::frame, frame.place);
    }
}
BENCHMARK(FirstMinutes)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
