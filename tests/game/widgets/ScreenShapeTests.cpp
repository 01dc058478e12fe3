#include "game/widgets/ScreenTest.h"
#include "game/widgets/layout/CanvasScalerInitializer.h"
#include "game/widgets/layout/ResolutionHelper.h"

namespace Corvex::Zuzivaz {
namespace {

TEST(ScreenShape, ScaleAndOffsetsFollowFromTheScreenSize) {
    constexpr struct {
        Engine::Vector2 size;
        Engine::Rect safe;
        float scale, difference, top, bottom;
        bool isNarrow;
    } screens[] = {
        {{750, 1334}, {{0, 0}, {750, 1334}}, 1, 0, 0, 0, false},
        {{1080, 2400}, {{0, 0}, {1080, 2400}}, 0.8004f, 332.67f, 0, 0, true},
        {{1080, 2400}, {{0, 60}, {1080, 2240}}, 0.8004f, 332.67f, 69.44f, 41.67f, true},
        {{1536, 2048}, {{0, 0}, {1536, 2048}}, 1.334f, -334, 0, 0, false},
    };
    auto& scaler = Engine::SceneObject::Create("Canvas").AddComponent<CanvasScalerInitializer>();
    for (auto& screen : screens) {
        Engine::Screen::SetSize(screen.size);
        Engine::Screen::SetSafeArea(screen.safe);
        scaler.ResizeUI();
        EXPECT_NEAR(CanvasScalerInitializer::GetRelativeAspectRatio(), screen.scale, 1e-3);
        EXPECT_NEAR(CanvasScalerInitializer::GetAdditionalHeight(), screen.difference, 0.05);
        EXPECT_NEAR(CanvasScalerInitializer::GetTopOffset(), screen.top, 0.01);
        EXPECT_NEAR(CanvasScalerInitializer::GetBottomOffset(), screen.bottom, 0.01);
        EXPECT_EQ(CanvasScalerInitializer::IsScreenNarrow(), screen.isNarrow);
    }
}

}  // namespace
}  // namespace Corvex::Zuzivaz
