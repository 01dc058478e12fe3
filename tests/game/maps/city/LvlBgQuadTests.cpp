#include "game/maps/city/LvlBgQuad.h"

#include "engine/graphics/Renderer.h"
#include "engine/graphics/Texture.h"
#include "game/widgets/ScreenTest.h"

namespace Corvex {

TEST_F(ScreenTest, MapStripReachesTheEdgesOfAnyWindow) {
    const auto strip = Show(R"(<object name="Strip" extends="MapStrip" sprite="lisbon/strip_1">
                                   <LvlBgQuad left="lisbon/strip_1_left" right="lisbon/strip_1_right"/></object>)")
                           .GetComponentInChildren<LvlBgQuad>();
    constexpr struct {
        float width;
        int pictures;
    } windows[] = {{750, 1}, {1000.5f, 1}, {2372, 3}, {3162, 5}, {750, 1}};
    for (const auto& window : windows) {
        strip->SetWidth(window.width);
        int shown = 0;
        float left = 0, right = 0;
        for (const auto& picture : strip->GetComponentsInChildren<Engine::SpriteRenderer>()) {
            const Engine::Rect place = picture->GetWorldBounds();
            left = std::min(left, place.min.x);
            right = std::max(right, place.GetMax().x);
            ++shown;
        }
        EXPECT_EQ(shown, window.pictures) << window.width;
        const float unit = Engine::Sprite::pixelsPerUnit;
        EXPECT_NEAR(std::min(window.width, right * 2 * unit), window.width, 1);
        EXPECT_NEAR(std::min(window.width, -left * 2 * unit), window.width, 1);
    }
}

// Decoding the picture takes longer than a frame.
TEST_F(ScreenTest, MapStripIsDecodedBeforeItIsVisible) {
    Engine::SceneObject& shown = Show("<object name='Strip' extends='MapStrip' sprite='lisbon/strip_1'/>");
    const auto strip = shown.GetComponentInChildren<Engine::SpriteRenderer>();
    Engine::Texture screen(750, 1334);
    const float height = strip->GetWorldBounds().size.y;
    for (const auto& [distance, isLoading] : {std::pair{height, false}, {height / 10, true}}) {
        strip->GetTransform().SetPosition({0, Engine::Camera::referenceSize + distance + height / 2, 0});
        Engine::Renderer::Draw(&screen, Engine::Painting::IncludingHidden);
        EXPECT_EQ(Engine::Texture::IsPreloading(), isLoading) << distance;
    }
}

}  // namespace Corvex
