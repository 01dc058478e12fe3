#include <benchmark/benchmark.h>
#include <malloc.h>

#include "Allocations.h"
#include "sdk/executor/Frames.h"

using namespace Vantor::CommonSdk;

namespace {

IFuture<int> ContinueTenTimes(IFuture<int> future) {
    for (int i = 0; i < 10; ++i) future = future.Then([](int value) { return value + 1; });
    return future;
}

}  // namespace

static void ChainOnACompletedFuture(benchmark::State& state) {
    const Frames frames;
    const auto future = frames.executor->CreateSettableFuture<int>();
    future.SetValue(1);
    const Allocations allocations(state);
    for (auto _ : state) benchmark::DoNotOptimize(ContinueTenTimes(future).GetValue());
}
BENCHMARK(ChainOnACompletedFuture);

// Checks that a million futures leave no memory allocated.
static void AMillionFutures(benchmark::State& state) {
    const Frames frames;
    std::size_t before = 0;
    for (auto _ : state) {
        for (int i = 0; i < 1'000'000 / 12; ++i) {
            const auto future = frames.executor->CreateSettableFuture<int>();
            const auto last = ContinueTenTimes(future);
            last.Catch([last](std::exception_ptr) {});
            future.SetValue(1);
        }
        if (before == 0) before = mallinfo2().uordblks;
    }
    state.counters["bytes left"] = static_cast<double>(mallinfo2().uordblks) - static_cast<double>(before);
}
BENCHMARK(AMillionFutures)->Iterations(5)->Unit(benchmark::kMillisecond);
