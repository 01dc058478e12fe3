#define GL_GLEXT_PROTOTYPES
#include <GLES2/gl2.h>
#include <SDL.h>
#include <benchmark/benchmark.h>
#include <dlfcn.h>

#include <cstdlib>

#include "PlayedLevel.h"
#include "Tour.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Gpu.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Texture.h"

using namespace Corvex::Zuzivaz;
using Corvex::Tour;
using Engine::Painting;

namespace {

// Counts the pixels that are drawn. OpenGL ES can't do this, so Open() uses desktop OpenGL, and makes it read the
// shaders as GLSL 1.30.
struct Counter {
    void (*begin)(unsigned, unsigned) = nullptr;
    void (*end)(unsigned) = nullptr;
    void (*getResult)(unsigned, unsigned, unsigned*) = nullptr;
    unsigned query = 0;
    std::int64_t pixels = -1;   // negative while counting is off

    static constexpr unsigned samplesPassed = 0x8914, queryResult = 0x8866;

    void Open() {
        if (begin) return;
        setenv("force_glsl_version", "130", 1);
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        SDL_InitSubSystem(SDL_INIT_VIDEO);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_COMPATIBILITY);
        SDL_GL_CreateContext(SDL_CreateWindow("", 0, 0, 16, 16, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN));
        const auto find = [](auto& function, const char* name) {
            function = reinterpret_cast<std::remove_reference_t<decltype(function)>>(SDL_GL_GetProcAddress(name));
        };
        void (*generate)(int, unsigned*) = nullptr;
        find(generate, "glGenQueries");
        find(begin, "glBeginQuery");
        find(end, "glEndQuery");
        find(getResult, "glGetQueryObjectuiv");
        generate(1, &query);
    }

    template <class F>
    void Count(const F& draw) {
        if (Corvex::Tour::isPaintingSkipped) return;
        GLboolean paints[4] = {};   // whether red, green, blue and alpha are drawn; all false while only the depth buffer is filled
        if (pixels >= 0) glGetBooleanv(GL_COLOR_WRITEMASK, paints);
        if (!paints[0]) return draw();
        begin(samplesPassed, query);
        draw();
        end(samplesPassed);
        unsigned painted = 0;
        getResult(query, queryResult, &painted);
        pixels += painted;
    }
} counter;

}  // namespace

// These functions replace OpenGL's, so that all calls of the engine are counted.
extern "C" void glDrawElements(GLenum mode, GLsizei count, GLenum type, const void* indices) {
    static const auto draw = reinterpret_cast<decltype(&glDrawElements)>(dlsym(RTLD_NEXT, "glDrawElements"));
    counter.Count([&] { draw(mode, count, type, indices); });
}
extern "C" void glDrawArrays(GLenum mode, GLint first, GLsizei count) {
    static const auto draw = reinterpret_cast<decltype(&glDrawArrays)>(dlsym(RTLD_NEXT, "glDrawArrays"));
    counter.Count([&] { draw(mode, first, count); });
}

namespace {

// Pixels are counted in every 8th frame. The time of these frames isn't measured, because counting makes them slower.
constexpr int framesForEachCount = 8;

std::int64_t CountDifferences(const std::vector<std::uint8_t>& one, const std::vector<std::uint8_t>& other) {
    std::int64_t count = 0;
    for (std::size_t i = 0; i < one.size(); i += 4) count += !std::equal(&one[i], &one[i] + 4, &other[i]);
    return count;
}

// CPU time of all threads, because several of them draw.
double GetWorkedSeconds() {
    timespec time;
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

struct Cost {
    double seconds = 0, pixels = 0;
    int measured = 0, counted = 0;

    double GetTime() const { return seconds / measured; }
    double GetScreens() const { return pixels / counted / (Engine::Screen::GetSize().x * Engine::Screen::GetSize().y); }
};

void Paint(Engine::Texture& screen, Painting painting, bool counts, Cost& cost) {
    glFinish();
    counter.pixels = counts ? 0 : -1;
    const double begin = GetWorkedSeconds();
    Engine::Renderer::Draw(&screen, painting);
    glFinish();
    if (counts) {
        cost.pixels += static_cast<double>(std::exchange(counter.pixels, -1));
        ++cost.counted;
    } else {
        cost.seconds += GetWorkedSeconds() - begin;
        ++cost.measured;
    }
}

// Draws each frame twice: completely, and only what has changed, as the game's window does. Run this on one CPU core.
template <class Act>
void MeasurePainting(benchmark::State& state, const Act& act) {
    counter.Open();
    PlayedLevel level;
    Engine::Texture screen(750, 1334);
    Cost all, changed;
    std::int64_t differences = 0;
    for (auto _ : state) {
        level.Play(5, [&] { level.Start(); });
        level.Play(2, [&] { level.Match(); });
        if (!Engine::World::Get().Find("Board/LevelBackground")) return state.SkipWithError("the board has no background");
        for (int i = 0; i < 120; ++i) {
            act(level, i);
            Engine::World::Get().Step(PlayedLevel::frame);
            Engine::Renderer::Prepare();
            const bool counts = i % framesForEachCount == framesForEachCount - 1;
            Cost warmUp;   // cost of the first 10 frames; not reported, because they load textures
            Paint(screen, Painting::IncludingHidden, counts, i < 10 ? warmUp : all);
            std::vector<std::uint8_t> whole;
            if (counts) {   // draw again, because texts that have just stopped are aligned to whole pixels one frame later
                Engine::Renderer::Draw(&screen, Painting::IncludingHidden);
                whole = Engine::Gpu::Get().ReadPixels(screen);
            }
            Paint(screen, Painting::ChangedAreas, counts, i < 10 ? warmUp : changed);
            if (counts) differences += CountDifferences(whole, Engine::Gpu::Get().ReadPixels(screen));
        }
    }
    state.counters["all_ms"] = all.GetTime() * 1000;
    state.counters["all_screens"] = all.GetScreens();
    state.counters["screens"] = changed.GetScreens();
    state.counters["differing_pixels"] = static_cast<double>(differences);
    state.counters["time_ratio"] = changed.GetTime() / all.GetTime();
}

void PaintStill(benchmark::State& state) {
    MeasurePainting(state, [](PlayedLevel&, int) {});
}
void PaintMatches(benchmark::State& state) {
    MeasurePainting(state, [](PlayedLevel& level, int frame) {
        if (frame % 40 == 0) level.Match();
    });
}
void PaintCameraMove(benchmark::State& state) {
    MeasurePainting(state, [](PlayedLevel&, int frame) {
        Engine::Transform& camera = Engine::Camera::GetMain()->GetTransform();
        camera.SetPosition(camera.GetPosition() + Engine::Vector3(frame % 40 < 20 ? 0.01f : -0.01f, 0, 0));
    });
}
// Shows a map without any input. Compares the CPU time of Painting::SaveEnergy, which skips frames without important changes,
// with that of Painting::ChangedAreas.
void PaintUntouchedMap(benchmark::State& state) {
    counter.Open();
    Tour tour;
    tour.OpenMap(0);
    double times[2] = {};
    for (auto _ : state) {
        for (int i = 0; i < 1200; ++i) {
            const bool saves = i / 60 % 2 != 0;
            const double begin = GetWorkedSeconds();
            Engine::World::Get().Step(Tour::frame);
            Engine::Renderer::Draw(&tour.screen, saves ? Painting::SaveEnergy : Painting::ChangedAreas);
            glFinish();
            if (i >= 120) times[saves] += GetWorkedSeconds() - begin;
        }
    }
    state.counters["time_ratio"] = times[1] / times[0];
}
BENCHMARK(PaintUntouchedMap)->Iterations(1)->Unit(benchmark::kMillisecond);

BENCHMARK(PaintStill)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(PaintMatches)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(PaintCameraMove)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
