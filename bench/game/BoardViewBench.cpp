#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>

#include "engine/core/Clock.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Renderer.h"
#include "engine/scene/World.h"
#include "game/board/content/LevelFile.h"
#include "game/board/model/GameModel.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/play/views/GameView.h"
#include "game/play/views/MatchEffect.h"
#include "game/play/views/TileView.h"

using namespace Corvex::Zuzivaz;
using Engine::SceneObject;
using Engine::World;

namespace {

double GetWorkedMilliseconds() {   // by this thread, whatever else the machine does
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return time.tv_sec * 1e3 + time.tv_nsec * 1e-6;
}

// A board of 152 tiles, and how long the processor works for each of its frames.
class Board {
public:
    Board() {
        Engine::Clock::Stop();
        Corvex::DataFramework::GetInstance();
        SceneObject& camera = SceneObject::Create("Camera", &root);
        camera.SetTag("MainCamera");
        camera.AddComponent<Engine::Camera>();
        controller.SetTileSet(std::make_shared<const TileSetData>(LoadTileSet("basic2")));
        view = SceneObject::Instantiate("Board", &root.GetTransform()).GetComponentInChildren<GameView>();
    }
    ~Board() {
        root.DestroyImmediately();
        World::Get().Step(0);
    }

    void Start(bool isShuffle = false) { view->Init(controller, model, !isShuffle, {}, isShuffle); }
    void Match() {
        const TileList pair = model->RequestRandomGroupOfHintableTiles({});
        MatchEffect& effect = *SceneObject::Instantiate("MatchEffect", &root.GetTransform()).GetComponent<MatchEffect>();
        effect.ShowMatchEffectSelf({.gameController = controller,
                                    .tileA = (*view)[pair[0]->GetBounds().position],
                                    .tileB = (*view)[pair[1]->GetBounds().position],
                                    .score = 10},
                                   true);
    }

    // What begins it belongs to the first frame.
    template <class Act>
    void Play(double seconds, const Act& act) {
        for (double time = 0; time < seconds; time += 1.0 / 60) {
            const double begin = GetWorkedMilliseconds();
            if (time == 0) act();
            World::Get().Step(1.0 / 60);
            calls = Engine::Renderer::Prepare();
            frames.push_back(GetWorkedMilliseconds() - begin);
        }
    }

    SceneObject& root = SceneObject::Create("Root");
    GameController& controller = SceneObject::Create("Controller", &root).AddComponent<GameController>();
    LevelData level = LoadLevel("lisbon/05");
    std::shared_ptr<GameModel> model = std::make_shared<GameModel>(level, BoardOptions{});
    Engine::Handle<GameView> view;
    std::vector<double> frames;
    int calls = 0;
};

template <class Act>
void MeasureFrames(benchmark::State& state, const Act& act) {
    std::vector<double> frames;
    for (auto _ : state) {
        Board board;
        board.Play(4, [&] { board.Start(); });
        board.Play(1, [&] { board.Match(); });   // the scene has loaded fonts and templates by then
        board.frames.clear();
        act(board);
        frames.insert(frames.end(), board.frames.begin(), board.frames.end());
        state.counters["calls"] = board.calls;
    }
    std::ranges::sort(frames);
    state.counters["median_ms"] = frames[frames.size() / 2];
    state.counters["worst_ms"] = frames.back();
}

void FlyIn(benchmark::State& state) {
    MeasureFrames(state, [](Board& board) { board.Play(3, [&] { board.Start(); }); });
}
void Match(benchmark::State& state) {
    MeasureFrames(state, [](Board& board) { board.Play(1.5, [&] { board.Match(); }); });
}
void Shuffle(benchmark::State& state) {
    MeasureFrames(state, [](Board& board) {
        board.Play(2, [&] { board.view->MoveOutTiles(); });
        board.Play(3, [&] { board.Start(true); });
    });
}
void Bomb(benchmark::State& state) {
    MeasureFrames(state, [](Board& board) {
        board.Play(0.1, [&] { board.view->ShowBombTilesWave(); });
        for (int i = 0; i < 5; ++i) board.Play(0.4, [&] { board.Match(); });
    });
}
BENCHMARK(FlyIn)->Iterations(5);
BENCHMARK(Match)->Iterations(5);
BENCHMARK(Shuffle)->Iterations(5);
BENCHMARK(Bomb)->Iterations(5);

// What a level's start takes at once.
void StartBoard(benchmark::State& state) {
    Board board;
    for (auto _ : state) board.Start();
}
BENCHMARK(StartBoard)->Unit(benchmark::kMillisecond);

}  // namespace
