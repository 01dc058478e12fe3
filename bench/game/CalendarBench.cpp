#include <benchmark/benchmark.h>

#include "Allocations.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/platform/Files.h"
#include "engine/scene/World.h"
#include "game/events/EventManager.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/liveops/EventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {
namespace {

using Extension::DateTimeExtension;
using Extension::Int64Extension;

// Starts all events. Then measures how long it takes to get the configuration, the end and the remaining time of each event,
// as the game does in each frame.
void AskAllEvents(benchmark::State& state) {
    Engine::Log::SetPrinting(false);
    Engine::Files::SetDataFolder(std::filesystem::temp_directory_path() / "calendar-bench");
    Engine::World::Reset();
    Engine::Clock::Stop();
    const auto manager = DataFramework::Get<EventManager>();
    const auto& settings = GetPlayer().GetProgress().GetEvents();
    for (const auto& setting : settings) {
        setting->Reset();
        const auto event = manager->GetEvent<CorvexEvent>([&](auto& each) { return each.type == setting->GetEventType(); });
        if (event) manager->ActivateEvent(*setting, *event, Placements::DebugMenu, "", true);
    }
    const auto ask = [&] {
        for (const auto& setting : settings) {
            const CorvexEvent* event = setting->GetRecord();
            if (!event) continue;
            const auto end = Int64Extension::ToDateTime(setting->GetEndTimestamp(*event, false), false);
            benchmark::DoNotOptimize(DateTimeExtension::FormatTimeLeft(end));
        }
    };
    ask();
    Allocations allocations(state);
    for (auto _ : state) ask();
}
BENCHMARK(AskAllEvents)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Corvex
