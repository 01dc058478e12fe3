#include <benchmark/benchmark.h>

#include "Allocations.h"
#include "engine/core/Clock.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"

using namespace Engine;

namespace {

class Wanderer : public Component {
protected:
    void OnCreate() override { home = GetTransform().GetAnchoredPosition(); }
    void OnUpdate() override {
        const auto angle = static_cast<float>(Clock::GetTime()) + home.x;
        GetTransform().SetAnchoredPosition(home + 5.0f * Vector2(std::cos(angle), std::sin(angle)));
    }

private:
    Vector2 home = {0, 0};
};

SpriteRef MakePicture(const std::shared_ptr<Texture>& texture, float size) {
    return std::make_shared<const Sprite>(
        Sprite{.texture = texture, .area = {{0, 0}, {0.1f, 0.1f}}, .size = Vector2(size), .border = Vector4(20)});
}

// Creates 60 cards in ten rows. Each card has a panel, nine sprites and a text. A third of the sprites moves.
void ShowCards() {
    World::Reset();
    const SpriteRef panel = MakePicture(std::make_shared<Texture>(2048, 2048), 80),
                    tile = MakePicture(std::make_shared<Texture>(2048, 2048), 30);
    SceneObject& camera = SceneObject::Create("Camera");
    camera.SetTag("MainCamera");
    camera.AddComponent<Camera>();
    SceneObject& canvas = SceneObject::Create("Canvas");
    canvas.AddComponent<Canvas>();
    for (int card = 0; card < 60; ++card) {
        SceneObject& frame = SceneObject::Create("Card", &canvas);
        frame.GetTransform().SetAnchoredPosition(Vector2(card % 6, card / 6) * Vector2(120, 130) - Vector2(300, 585));
        frame.GetTransform().SetSizeDelta({110, 120});
        frame.AddComponent<Image>().SetSprite(panel);
        for (int i = 0; i < 9; ++i) {
            SceneObject& picture = SceneObject::Create("Picture", &frame);
            picture.GetTransform().SetAnchoredPosition(Vector2(i % 3 - 1, i / 3 - 1) * 30.0f);
            picture.GetTransform().SetLocalScale({100, 100, 1});
            picture.AddComponent<SpriteRenderer>().SetSprite(tile);
            if (i % 3 == 0) picture.AddComponent<Wanderer>();
        }
        SceneObject& label = SceneObject::Create("Label", &frame);
        label.GetTransform().SetSizeDelta({100, 30});
        label.AddComponent<Text>().SetText("Level " + std::to_string(card));
    }
    for (int i = 0; i < 10; ++i) World::Get().Step(1.0 / 60), Renderer::Prepare();
}

}  // namespace

// Measures the CPU time of a frame. If `changes` is 1, an object appears or disappears in each frame.
static void Frame(benchmark::State& state) {
    ShowCards();
    SceneObject& blinking = *World::Get().Find("Canvas/Card/Label");
    int calls = 0;
    const Allocations allocations(state);
    for (auto _ : state) {
        if (state.range(0)) blinking.SetActive(!blinking.IsActive());
        World::Get().Step(1.0 / 60);
        calls = Renderer::Prepare();
    }
    state.counters["calls"] = calls;
}
BENCHMARK(Frame)->ArgName("changes")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
