#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>

// From the start of the program to the first frame, and a picture of it. Needs the tools to be built.
static void FirstFrame(benchmark::State& state) {
    const auto build = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
    const std::string command = "'" + (build / "tools/draw").string() + "' LoadingScene /dev/null --frames 2";
    for (auto _ : state) {
        if (std::system(command.c_str()) != 0) state.SkipWithError("the first frame could not be drawn");
    }
}
BENCHMARK(FirstFrame)->Unit(benchmark::kMillisecond)->UseRealTime();
