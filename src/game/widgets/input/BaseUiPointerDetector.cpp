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

void TopUiPointerDetector::Describe(Engine::Fields& fields) { AUTHORED(fields, bgRect); }

void TopUiPointerDetector::ResizeUI() {
    if (!CanvasScalerInitializer::HasAbnormRes()) return;
    const float top = CanvasScalerInitializer::GetTopOffset();
    Engine::Transform& own = GetTransform();
    own.SetAnchoredPosition({own.GetAnchoredPosition().x, -top});
    if (!bgRect) return;
    bgRect->SetAnchoredPosition({bgRect->GetAnchoredPosition().x, top});
    bgRect->SetHeight(bgRect->GetSize().y + top);
}

}  // namespace Corvex::Zuzivaz
