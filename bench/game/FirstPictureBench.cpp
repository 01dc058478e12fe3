#include <GLES2/gl2.h>
#include <SDL.h>
#include <benchmark/benchmark.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <filesystem>

#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Window.h"
#include "engine/scene/World.h"
#include "services/Services.h"

// Replaces SDL's function that shows a finished frame. Ends the program at the first frame that isn't black.
extern "C" void SDL_GL_SwapWindow(SDL_Window*) {
    std::uint8_t pixel[4] = {};
    glReadPixels(100, 100, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel);   // waits until the frame is drawn
    if (pixel[0] + pixel[1] + pixel[2] > 0) _exit(0);
}

namespace {

struct Cost {
    double waited = 1e9, worked = 1e9;   // in milliseconds

    void KeepMinimum(const Cost& other) {
        waited = std::min(waited, other.waited);
        worked = std::min(worked, other.worked);
    }
};

// Measures how long a function takes to show the first picture. Runs it in a forked process, which inherits all loaded
// libraries.
Cost Measure(void (*run)()) {
    const auto begin = std::chrono::steady_clock::now();
    const pid_t child = fork();
    if (child == 0) {
        run();
        _exit(1);
    }
    int status = 0;
    rusage usage{};
    wait4(child, &status, 0, &usage);
    if (status != 0) throw std::runtime_error("the process has failed");
    const auto toMilliseconds = [](timeval time) { return time.tv_sec * 1e3 + time.tv_usec * 1e-3; };
    return {std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count(),
            toMilliseconds(usage.ru_utime) + toMilliseconds(usage.ru_stime)};
}

void ShowEmptyWindow() {
    Engine::Window window("", "");
    glClearColor(1, 1, 1, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    SDL_GL_SwapWindow(nullptr);
}

void StartGame() {   // does everything in the same order as main()
    Engine::Platform::GetDeviceId();
    Services::Install();
    Engine::Window window("Lantern Harbor", "icon/harbor");
    Engine::World::Get().LoadScene("LoadingScene");
    window.Run();
}

// Measures the time from main() to the first picture, with and without the time for opening a window. Run this
// benchmark alone, because other benchmarks load files that the game should load within the measured time.
void FirstPicture(benchmark::State& state) {
    if (SDL_WasInit(0)) return state.SkipWithError("run this benchmark alone");
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    const auto folder = std::filesystem::temp_directory_path() / fmt::format("first-picture-{}", getpid());
    Engine::Files::SetDataFolder(folder);
    Cost game, window;
    for (auto _ : state) {
        game.KeepMinimum(Measure(StartGame));
        window.KeepMinimum(Measure(ShowEmptyWindow));
    }
    std::filesystem::remove_all(folder);
    state.counters["waited_ms"] = game.waited;
    state.counters["worked_ms"] = game.worked;
    state.counters["own_work_ms"] = game.worked - window.worked;
}
BENCHMARK(FirstPicture)->Iterations(10)->Unit(benchmark::kMillisecond);

}  // namespace
