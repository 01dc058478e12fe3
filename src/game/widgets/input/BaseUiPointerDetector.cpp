#include "game/widgets/input/BaseUiPointerDetector.h"

#include "engine/graphics/Screen.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/widgets/layout/CanvasScalerInitializer.h"
#include "game/widgets/layout/ResolutionHelper.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(BottomUiPointerDetector)
REGISTER_COMPONENT(TopUiPointerDetector)

bool BottomUiPointerDetector::IsUnderPointer(const Engine::Touch& touch) const {
    return touch.position.y < ResolutionHelper::GetHeightFactor() * GetTransform().GetSize().y;
}

bool TopUiPointerDetector::IsUnderPointer(const Engine::Touch& touch) const {
    return touch.position.y >
           Engine::Screen::GetSize().y - ResolutionHelper::GetHeightFactor() * GetTransform().GetSize().y;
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
