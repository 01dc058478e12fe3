#pragma once

#include <benchmark/benchmark.h>

// Shows how often each iteration of a benchmark allocates, from where this stands on.
class Allocations {
public:
    explicit Allocations(benchmark::State& state) : state(state), before(Count()) {}
    ~Allocations() {
        state.counters["allocations"] =
            benchmark::Counter(static_cast<double>(Count() - before), benchmark::Counter::kAvgIterations);
    }

    static long Count();

private:
    benchmark::State& state;
    long before;
};
