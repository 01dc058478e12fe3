#include "Allocations.h"
#include "engine/scene/World.h"
#include "game/foundation/commands/Commands.h"

using namespace CommandLibrary;

// Measures a frame in which 1000 values or objects are animated.
template <class MakeTween>
static void UpdateThousand(benchmark::State& state, MakeTween makeTween) {
    Engine::World::Reset();
    std::vector<CommandDelegate> tweens;
    for (int i = 0; i < 1000; ++i) tweens.push_back(makeTween());
    const CommandQueue queue = CommandQueue().Enqueue(Commands::Parallel(tweens));
    const Allocations allocations(state);
    for (auto _ : state) queue.Update(1.0 / 60);
}

static CommandDelegate ChangeValue() {
    return Commands::ChangeTo(Ref<float>::Create(0), 1, 1e9, Ease::OutBack());
}
BENCHMARK_CAPTURE(UpdateThousand, Values, &ChangeValue)->Unit(benchmark::kMicrosecond);

static CommandDelegate MoveObject() {
    return Commands::MoveTo(Engine::SceneObject::Create("Tile"), {1, 2, 3}, 1e9, Ease::OutBack());
}
BENCHMARK_CAPTURE(UpdateThousand, Objects, &MoveObject)->Unit(benchmark::kMicrosecond);
