#include <benchmark/benchmark.h>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Renderer.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"

using namespace Engine;

// A counter whose text changes in every frame.
static void CountUp(benchmark::State& state) {
    World::Reset();
    SceneObject& camera = SceneObject::Create("Camera");
    camera.SetTag("MainCamera");
    camera.AddComponent<Camera>();
    SceneObject& canvas = SceneObject::Create("Canvas");
    canvas.AddComponent<Canvas>();
    Text& text = SceneObject::Create("Counter", &canvas).AddComponent<Text>();
    text.GetTransform().SetSizeDelta({400, 80});
    text.SetFont("Headline");
    int count = 0;
    for (auto _ : state) {
        text.SetText("1<size=80%> </size>" + std::to_string(100 + count++ % 900));
        Renderer::Prepare();
    }
}
BENCHMARK(CountUp)->Unit(benchmark::kMicrosecond);
