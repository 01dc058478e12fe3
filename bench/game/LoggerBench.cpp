#include <benchmark/benchmark.h>

#include "engine/core/Log.h"
#include "game/foundation/logging/Logger.h"

static void LogALine(benchmark::State& state) {
    Engine::Log::SetPrinting(false);
    Corvex::Logger::Start();
    for (auto _ : state) Engine::Log::Info("a line");
}
BENCHMARK(LogALine);
