#include <algorithm>

#include <benchmark/benchmark.h>

#include "NewPlayer.h"
#include "WorkedTime.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Screen.h"
#include "game/audio/AudioController.h"
#include "game/events/EventManager.h"
#include "game/events/wheel/PopupDailySpinGolden.h"
#include "game/events/wheel/SpinWheel.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/trees/UserProgress.h"

using namespace Corvex;

namespace {

// Turns both golden wheels until they stop. The CPU time per frame is usually below 1 ms, and at most 4 ms. Players would
// notice each dropped frame.
void TurnBothWheels(benchmark::State& state) {
    const NewPlayer player;
    Engine::Screen::SetSize(Engine::Canvas::referenceSize);
    const auto events = DataFramework::Get<EventManager>();
    const auto record = events->GetEvent<LuckyWheel>([](const LuckyWheel& wheel) { return wheel.superLuckyWheelId > 0; });
    events->ActivateEvent(GetPlayer().GetProgress().GetEvent<LuckyWheelSetting>(), *record, Placements::DebugMenu, "", true);
    AudioController::GetInstance();   // in the real game, the title screen creates the AudioController
    SpinWheel::Open(true);
    for (int i = 0; i < 120; ++i) Engine::World::Get().Step(1.0 / 60);
    Engine::Renderer::Prepare();
    const auto wheels = Popup::PopupManager::GetInstance().GetCurrentPopup()->GetComponentsInChildren<SpinWheelView>();

    std::vector<double> frames;
    for (auto _ : state) {
        for (const auto& wheel : wheels) wheel->StartSpin();
        for (int i = 0; i < 240 || wheels[0]->IsTurning(); ++i) {
            if (i == 150) std::ranges::for_each(wheels, [](auto& wheel) { wheel->StopSpin(); });
            const double begin = GetWorkedMilliseconds();
            Engine::World::Get().Step(1.0 / 60);
            Engine::Renderer::Prepare();
            frames.push_back(GetWorkedMilliseconds() - begin);
        }
    }
    ReportFrames(state, std::move(frames));
    state.counters["wheels"] = static_cast<double>(wheels.size());
}
BENCHMARK(TurnBothWheels)->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
