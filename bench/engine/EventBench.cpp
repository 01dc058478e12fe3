#include <benchmark/benchmark.h>

#include "engine/core/Event.h"

static void RaiseEvent(benchmark::State& state) {
    Engine::Event<int> event;
    int sum = 0;
    for (int i = 0; i < 10; ++i) event.Add([&](int value) { sum += value; });
    for (auto _ : state) event(1);
    benchmark::DoNotOptimize(sum);
}
BENCHMARK(RaiseEvent);
