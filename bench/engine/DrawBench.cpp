#include <benchmark/benchmark.h>

#include "engine/core/Random.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/World.h"

using namespace Engine;

namespace {

// Two atlases, as a screen has them: one of the board's pictures, one of the interface's.
SpriteRef MakeSprite(const std::shared_ptr<Texture>& texture) {
    return std::make_shared<const Sprite>(Sprite{.texture = texture, .area = {{0, 0}, {0.1f, 0.1f}}, .size = {80, 80}, .border = Vector4(20)});
}

class Wanderer : public Component {
protected:
    void OnUpdate() override {
        const float angle = static_cast<float>(World::Get().GetTreeRevision()) + GetTransform().GetPosition().x;
        GetTransform().SetAnchoredPosition(GetTransform().GetAnchoredPosition() + Vector2(std::cos(angle), std::sin(angle)));
    }
};

void Fill(int sprites, int texts) {
    World::Reset();
    const auto board = std::make_shared<Texture>(2048, 2048), interface = std::make_shared<Texture>(2048, 2048);
    const SpriteRef tile = MakeSprite(board), panel = MakeSprite(interface);
    SceneObject& camera = SceneObject::Create("Camera");
    camera.SetTag("MainCamera");
    camera.AddComponent<Camera>();
    SceneObject& canvas = SceneObject::Create("Canvas");
    canvas.AddComponent<Canvas>();

    const auto add = [&](int i) -> SceneObject& {
        SceneObject& object = SceneObject::Create("Part", &canvas);
        object.GetTransform().SetAnchoredPosition({Random::Range(-350.0f, 350.0f), Random::Range(-600.0f, 600.0f)});
        object.GetTransform().SetSizeDelta({80, 80});
        if (i % 3 == 0) object.AddComponent<Wanderer>();
        return object;
    };
    for (int i = 0; i < sprites / 2; ++i) {
        SceneObject& object = add(i);
        object.GetTransform().SetLocalScale({100, 100, 1});
        object.AddComponent<SpriteRenderer>().SetSprite(tile);
    }
    for (int i = 0; i < sprites / 2; ++i) add(i).AddComponent<Image>().SetSprite(panel);
    World::Get().Step(0.016);
}

}  // namespace

// The frame's own work: all but the graphics card's.
static void Frame(benchmark::State& state) {
    Fill(600, 60);
    int calls = 0;
    for (auto _ : state) {
        World::Get().Step(1.0 / 60);
        calls = Renderer::Prepare();
    }
    state.counters["calls"] = calls;
}
BENCHMARK(Frame)->Unit(benchmark::kMicrosecond);
