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

// Lisbon, of which the player has won as much as he can before events begin, whose popups would wait for him.
class OpenMap {
public:
    OpenMap() {
        GetPlayer().GetProgress().SetMaxLevel(24);
        GetPlayer().GetProgress().UnlockAllProgressBelowMaxLevel();
        TakeDailyGift();
        World::Get().LoadScene("MenuScene");
        StepUntil([] { return static_cast<bool>(World::Get().FindComponent<LevelMapBehaviour>(true)); });
        World::Get().FindComponent<TitleTransition>()->PlayTitleTransition(0);
        map = World::Get().FindComponent<LevelMapBehaviour>(true);
        StepUntil([this] { return map->IsActivated() && !map->IsLocked(); });
        Engine::Renderer::Prepare();   // the game draws its first frame of the map behind the curtain
    }
    LevelMapBehaviour& Get() const { return *map; }

private:
    static void TakeDailyGift() {   // its popup would wait for him, too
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

// As the return from each level does.
void BuildMapAgain(benchmark::State& state) {
    const OpenMap opened;
    LevelMapBehaviour& map = opened.Get();
    std::vector<double> works;
    for (auto _ : state) {
        map.RemoveView();
        World::Get().Step(frame);
        const double begin = GetWorkedMilliseconds();
        map.ReAddView();
        StepUntil([&map] { return map.IsLevelMapReady(); });
        works.push_back(GetWorkedMilliseconds() - begin);
    }
    std::ranges::sort(works);
    state.counters["median_ms"] = works[works.size() / 2];
}

BENCHMARK(ScrollMap)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(BuildMapAgain)->Iterations(20)->Unit(benchmark::kMillisecond);

}  // namespace
