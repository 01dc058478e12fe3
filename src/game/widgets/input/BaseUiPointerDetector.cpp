#include "game/widgets/input/BaseUiPointerDetector.h"

#include "engine/graphics/Camera.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/widgets/layout/CanvasScalerInitializer.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(BottomUiPointerDetector)
REGISTER_COMPONENT(TopUiPointerDetector)

float BaseUiPointerDetector::ToScreen(float y) const {
    return Engine::Camera::GetMain()->WorldToScreen(GetTransform().TransformPoint({0, y, 0})).y;
}

bool BottomUiPointerDetector::IsUnderPointer(const Engine::Touch& touch) const {
    return touch.position.y < ToScreen(GetTransform().GetRect().GetMax().y);
}

bool TopUiPointerDetector::IsUnderPointer(const Engine::Touch& touch) const {
    return touch.position.y > ToScreen(GetTransform().GetRect().min.y);
}

void TopUiPointerDetector::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, bgRect); }

// Moves a bar at the top of the screen below the notch. Its background still reaches to the upper edge. Called only once, after the
// start.
void TopUiPointerDetector::ResizeUI() {
    const bool isScreenNarrow = CanvasScalerInitializer::IsScreenNarrow();
    if (!isScreenNarrow) return;   // phones with a notch have narrow screens
    const float notchHeight = CanvasScalerInitializer::GetTopOffset();
    Engine::Transform& bar = GetTransform();
    bar.SetAnchoredPosition({bar.GetAnchoredPosition().x, -notchHeight});
    if (!bgRect) return;
    bgRect->SetAnchoredPosition({bgRect->GetAnchoredPosition().x, notchHeight});
    bgRect->SetHeight(bgRect->GetSize().y + notchHeight);
}

}  // namespace Corvex::Zuzivaz
