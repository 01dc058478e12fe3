#include <benchmark/benchmark.h>

#include <algorithm>

#include "NewPlayer.h"
#include "WorkedTime.h"
#include "engine/graphics/Renderer.h"
#include "game/events/EventManager.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MapScroll.h"
#include "game/start/TitleTransition.h"
#include "game/state/events/WelcomeWeekSetting.h"
#include "game/state/trees/UserProgress.h"

using namespace Corvex;
using Engine::World;

namespace {

constexpr double frame = 1.0 / 60;

template <class Condition>
void StepUntil(const Condition& isReached) {
    while (!isReached()) World::Get().Step(frame);
}

// Opens the map of Lisbon. The player has only won 24 levels, because popups of events would open after that.
class OpenMap {
public:
    OpenMap() {
        GetPlayer().GetProgress().SetMaxLevel(24);
        GetPlayer().GetProgress().UnlockProgressUpToMaxLevel();
        TakeDailyGift();
        World::Get().LoadScene("MenuScene");
        StepUntil([] { return static_cast<bool>(World::Get().FindComponent<LevelMapBehaviour>(true)); });
        World::Get().FindComponent<TitleTransition>()->PlayTitleTransition(0);
        map = World::Get().FindComponent<LevelMapBehaviour>(true);
        StepUntil([this] { return map->IsActivated() && !map->IsLocked(); });
        Engine::Renderer::Prepare();   // the game prepares the first frame while the map is still hidden
    }
    LevelMapBehaviour& Get() const { return *map; }

private:
    static void TakeDailyGift() {   // so that the popup of the daily gift doesn't open
        const auto calendar = DataFramework::Get<EventManager>();
        WelcomeWeekSetting& week = GetPlayer().GetProgress().GetEvent<WelcomeWeekSetting>();
        calendar->ActivateEvent(week, *calendar->GetEvent<WelcomeWeek>([](const WelcomeWeek&) { return true; }),
                                Placements::None, "", true);
        week.TakeGifts(false);
    }

    NewPlayer player;
    Engine::Handle<LevelMapBehaviour> map;
};

void ScrollMap(benchmark::State& state) {
    const OpenMap opened;
    MapScroll& scroll = *opened.Get().GetComponent<MapScroll>();
    std::vector<double> frames;
    for (auto _ : state) {
        for (int i = 0; i < 300; ++i) {
            const double begin = GetWorkedMilliseconds();
            scroll.GetContent().SetAnchoredPosition({0, -18.0f * static_cast<float>(i)});
            World::Get().Step(frame);
            Engine::Renderer::Prepare();
            frames.push_back(GetWorkedMilliseconds() - begin);
        }
    }
    ReportFrames(state, std::move(frames));
}

// Builds the map again, as the game does after each level.
void BuildMapAgain(benchmark::State& state) {
    const OpenMap opened;
    LevelMapBehaviour& map = opened.Get();
    std::vector<double> works;
    for (auto _ : state) {
        map.RemoveView();
        World::Get().Step(frame);
        const double begin = GetWorkedMilliseconds();
        map.LoadCityAgain();
        StepUntil([&map] { return map.IsLevelMapReady(); });
        works.push_back(GetWorkedMilliseconds() - begin);
    }
    std::ranges::sort(works);
    state.counters["median_ms"] = works[works.size() / 2];
}

BENCHMARK(ScrollMap)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(BuildMapAgain)->Iterations(20)->Unit(benchmark::kMillisecond);

}  // namespace
