#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/graphics/Renderer.h"
#include "engine/scene/World.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelFile.h"
#include "game/board/model/GameModel.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"
#include "game/state/storage/UserDataBehaviour.h"

using namespace Corvex::Zuzivaz;
using Corvex::DataFramework;
using Engine::World;

namespace {

constexpr double frame = 1.0 / 60;

double GetWorkedMilliseconds() {   // by this thread, whatever else the machine does
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return time.tv_sec * 1e3 + time.tv_nsec * 1e-6;
}

// A level of 152 tiles, and how long the processor works for each of its frames.
class PlayedLevel {
public:
    PlayedLevel() {
        Engine::Log::SetPrinting(false);   // levels that are begun anew are never ended
        Engine::Clock::Stop();
        DataFramework::GetInstance()->Init();
        StepUntil([] { return DataFramework::Get<Corvex::UserDataBehaviour>()->IsInitialized(); });
        World::Get().LoadScene("ZuzivazScene");
        StepUntil([] { return !ZuzivazSceneManager::IsNull(); });
        controller = ZuzivazSceneManager::GetInstance().GetGameController();
        controller->SetTileSet(std::make_shared<const TileSetData>(LoadTileSet("basic2")));
        level->Init(0.5f, {0, 0}, 1);
        Play(1, [] {});
    }

    void Start() { controller->StartLevel(level, std::make_shared<TestLevelContext>()); }

    void Match() {
        for (const auto& tile : controller->GetModel()->RequestRandomGroupOfHintableTiles({}) | std::views::take(2)) {
            controller->OnTileClicked(*(*controller->GetView())[tile->GetBounds().position]);
        }
    }

    // What begins it belongs to the first frame.
    template <class Act>
    void Play(double seconds, const Act& act) {
        for (double time = 0; time < seconds; time += frame) {
            const double begin = GetWorkedMilliseconds();
            if (time == 0) act();
            World::Get().Step(frame);
            Engine::Renderer::Prepare();
            frames.push_back(GetWorkedMilliseconds() - begin);
        }
    }

    Engine::Handle<GameController> controller;
    std::vector<double> frames;

private:
    template <class Condition>
    static void StepUntil(const Condition& isReached) {
        while (!isReached()) World::Get().Step(frame);
    }

    std::shared_ptr<LevelData> level = std::make_shared<LevelData>(LoadLevel("venice/60"));
};

PlayedLevel& GetLevel() {
    static PlayedLevel level;
    return level;
}

// Each case begins when the tiles have landed, and fonts, sounds and templates have been loaded by a first match.
template <class Act>
void MeasureFrames(benchmark::State& state, const Act& act) {
    PlayedLevel& level = GetLevel();
    std::vector<double> frames;
    for (auto _ : state) {
        level.Play(5, [&] { level.Start(); });
        level.Play(2, [&] { level.Match(); });
        level.frames.clear();
        act(level);
        frames.insert(frames.end(), level.frames.begin(), level.frames.end());
    }
    std::ranges::sort(frames);
    state.counters["median_ms"] = frames[frames.size() / 2];
    state.counters["worst_ms"] = frames.back();
}

void PlayLevelStart(benchmark::State& state) {
    MeasureFrames(state, [](PlayedLevel& level) { level.Play(5, [&] { level.Start(); }); });
}
void PlayMatch(benchmark::State& state) {
    MeasureFrames(state, [](PlayedLevel& level) { level.Play(2, [&] { level.Match(); }); });
}
void PlayShuffle(benchmark::State& state) {
    MeasureFrames(state, [](PlayedLevel& level) {
        level.Play(10, [&] { level.controller->OnSpecialButtonClicked(SpecialType::Shuffle); });
    });
}
void PlayBomb(benchmark::State& state) {
    MeasureFrames(state, [](PlayedLevel& level) {
        level.Play(5, [&] { level.controller->OnSpecialButtonClicked(SpecialType::Bomb); });
    });
}
BENCHMARK(PlayLevelStart)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(PlayMatch)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(PlayShuffle)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(PlayBomb)->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace
