#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Gpu.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/World.h"
#include "game/board/content/LevelFile.h"
#include "game/play/LevelTest.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Zuzivaz {

using Engine::Painting;
using Engine::Renderer;
using Engine::Vector2;
using Pixels = std::vector<std::uint8_t>;

// Painting only what has changed must give the same pixels as painting everything.
class PaintingTest : public LevelTest, public testing::WithParamInterface<std::pair<int, int>> {
protected:
    void Fill() {
        const auto [width, height] = GetParam();
        Engine::Screen::SetSize(Vector2(width, height));
        screen = std::make_unique<Engine::Texture>(width, height);
        Start(LoadLevel("venice/60"));
        Step(1);
        StepUntil([] { return Engine::World::Get().Find("Board/LevelBackground") != nullptr; });
    }

    Pixels Paint(Painting painting) {
        Renderer::Draw(screen.get(), painting);
        return Engine::Gpu::Get().ReadPixels(*screen);
    }

    void Compare(const std::string& what, int frames, const std::function<void(int)>& act = [](int) {}) {
        for (int frame = 0; frame < frames; ++frame) {
            Step(0.05);
            act(frame);
            Renderer::Prepare();   // a text that has stopped moving snaps to whole pixels in the second drawing
            Renderer::Prepare();
            const Pixels expected = Paint(Painting::IncludingHidden);
            const Pixels painted = Paint(Painting::ChangedAreas);
            int different = 0;
            for (std::size_t i = 0; i < expected.size(); ++i) {
                different += i % 4 < 3 && painted[i] != expected[i];   // ignores the alpha channel
            }
            ASSERT_EQ(different, 0) << what << ", frame " << frame;
        }
    }

    std::unique_ptr<Engine::Texture> screen;
};

TEST_P(PaintingTest, PartialPaintingGivesTheSamePixels) {
    Fill();
    Compare("a full board", 6);
    PlayMove();
    Compare("a match in flight", 5);
    Engine::Camera& camera = *Engine::Camera::GetMain();
    Compare("a camera move", 2, [&](int frame) { camera.orthographicSize *= 1 - 0.004f * static_cast<float>(frame); });
    camera.orthographicSize = Engine::Camera::referenceSize;

    Engine::SceneObject& curtain = Engine::SceneObject::Create("Curtain");
    curtain.AddComponent<Engine::Canvas>().sortingLayer = Engine::GetSortingLayer("Overlay");
    Engine::SceneObject& cloth = Engine::SceneObject::Create("Cloth", &curtain);
    cloth.GetTransform().SetSizeDelta({400, 900});
    auto& image = cloth.AddComponent<Engine::Image>();
    Compare("a fade", 3, [&](int frame) { image.SetColor({0, 0.1f, 0.2f, static_cast<float>(frame) / 2}); });
    curtain.SetActive(false);

    controller->OnGoogleBackButtonPressed();
    Compare("a popup", 2);
    Step(1);
    ASSERT_TRUE(Popup::PopupManager::GetInstance().HasOpenPopup());
    Compare("a popup without animations", 5);
}

INSTANTIATE_TEST_SUITE_P(Screens, PaintingTest,
                         testing::Values(std::pair(750, 1334), std::pair(1080, 2400), std::pair(1536, 2048)));

}  // namespace Corvex::Zuzivaz
