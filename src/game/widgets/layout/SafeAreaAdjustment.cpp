#include "game/widgets/layout/SafeAreaAdjustment.h"

#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/widgets/layout/CanvasScalerInitializer.h"
#include "game/widgets/layout/SafeAreaAsset.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(SafeAreaAdjustment)
REGISTER_COMPONENT(MapSafeAreaAdjuster)
REGISTER_COMPONENT(SafeAreaDeadjuster)

void SafeAreaAdjustment::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, resizeAfterStart); }

void SafeAreaAdjustment::OnStart() {
    if (resizeAfterStart) StartRoutine(AdjustInNextFrame());
}

Engine::Routine SafeAreaAdjustment::AdjustInNextFrame() {
    co_await Engine::NextFrame{};
    AdjustSafeArea();
}

// On some phones, a notch or a system bar covers a part of the screen. Shrinks this object to the rest of the screen, the safe
// area, so that the player can see everything in it.
void SafeAreaAdjustment::AdjustSafeArea() {
    if (DataFramework::IsNull()) return;   // the game is quitting
    const auto canvas = GetComponentInParent<Engine::Canvas>();
    Assertions::Assert::IsNotNull(canvas, "canvas");
    if (!canvas) return;
    const Engine::Rect area = DataFramework::Get<SafeAreaAsset>()->GetSafeArea();
    const Engine::Vector2 screenSize = Engine::Screen::GetSize();
    GetTransform().SetAnchors(area.min / screenSize, area.GetMax() / screenSize);   // anchors are shares of the canvas
}

void MapSafeAreaAdjuster::ResizeUI() {
    if (!CanvasScalerInitializer::IsScreenNarrow()) return;
    GetTransform().SetOffsets({0, CanvasScalerInitializer::GetBottomOffset()},
                              {0, -CanvasScalerInitializer::GetTopOffset()});
}

void SafeAreaDeadjuster::ResizeUI() {
    if (!CanvasScalerInitializer::IsScreenNarrow()) return;
    GetTransform().SetOffsets({0, -CanvasScalerInitializer::GetBottomOffset()},
                              {0, CanvasScalerInitializer::GetTopOffset()});
}

}  // namespace Corvex::Zuzivaz
