#pragma once

#include <algorithm>
#include <ctime>
#include <vector>

#include <benchmark/benchmark.h>

namespace Corvex {

inline double GetWorkedMilliseconds() {   // CPU time of this thread
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return time.tv_sec * 1e3 + time.tv_nsec * 1e-6;
}

// Reports the median and the maximum of the frames' durations, which are in milliseconds.
inline void ReportFrames(benchmark::State& state, std::vector<double> frames) {
    std::ranges::sort(frames);
    state.counters["median_ms"] = frames[frames.size() / 2];
    state.counters["worst_ms"] = frames.back();
}

}  // namespace Corvex
