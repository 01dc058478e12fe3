#pragma once

#include <benchmark/benchmark.h>

// Reports the number of allocations per iteration, counted from the construction of this object.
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
