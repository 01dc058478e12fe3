#include "Allocations.h"
#include "game/foundation/commands/Commands.h"

using namespace CommandLibrary;

// One frame of a screen on which a thousand things move.
static void UpdateTweens(benchmark::State& state) {
    std::vector<CommandDelegate> tweens;
    for (int i = 0; i < 1000; ++i) {
        tweens.push_back(Commands::ChangeTo(Ref<float>::Create(0), 1, 1e9, Ease::OutBack()));
    }
    const CommandQueue queue = CommandQueue().Enqueue(Commands::Parallel(tweens));
    const Allocations allocations(state);
    for (auto _ : state) queue.Update(1.0 / 60);
}
BENCHMARK(UpdateTweens)->Unit(benchmark::kMicrosecond);
