#include "game/spare/ScreenFitting.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Screen.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Layout.h"
#include "game/foundation/logging/Assert.h"
#include "game/widgets/extensions/Extensions.h"

namespace Corvex {

using Assertions::Assert;
using Engine::Vector2;
using Engine::Vector3;

REGISTER_COMPONENT(AutoSizeUpdater)
REGISTER_COMPONENT(ResetPositionOnAwake)
REGISTER_COMPONENT(OrthographicSizeUpdater)
REGISTER_COMPONENT(TransformToResolutionResizer)
REGISTER_COMPONENT(TransformToResolutionSetter)
REGISTER_COMPONENT(PutToBottomComponent)

void AutoSizeUpdater::OnCreate() { GetComponent<Engine::Image>()->SetNativeSize(); }

// In the file that describes a page or popup, this object isn't at its final place. Moves it there when the page opens.
void ResetPositionOnAwake::OnCreate() {
    if (const auto canvas = GetComponent<Engine::Canvas>()) {
        canvas->camera = nullptr;   // a canvas is always where its camera is; null stands for the main camera
    } else {
        GetTransform().SetAnchoredPosition({0, 0});
    }
}

void OrthographicSizeUpdater::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, baseTransform); }

// When a certain object (`baseTransform`) moves away, this camera zooms out, and when it comes closer, the camera zooms in.
// OnLateUpdate() does that. It needs the original distance and zoom, which are saved here.
void OrthographicSizeUpdater::OnCreate() {
    Assert::IsNotNull(baseTransform, "baseTransform != null");   // only logs a warning; without the object, the camera never zooms
    cam = GetComponent<Engine::Camera>();
    baseDistance = baseTransform ? baseTransform->GetPosition().z : 1;
    baseSize = cam->orthographicSize;
}

void OrthographicSizeUpdater::OnLateUpdate() {
    if (cam->IsEnabled() && baseTransform) cam->orthographicSize = baseSize * baseTransform->GetPosition().z / baseDistance;
}

// This object is as high as the screen, for example because it is a background. Makes it as wide as the screen, too.
void TransformToResolutionResizer::OnCreate() {
    const Vector2 screen = Engine::Screen::GetSize();
    const float widthPerHeight = screen.x / screen.y;
    Engine::Transform& transform = GetTransform();
    const bool hasSize = transform.GetSize().y > 0;
    if (hasSize) return transform.SetWidth(widthPerHeight * transform.GetSize().y);
    // Objects without a size are stretched by their scale instead. `scale.y` is the height of the screen. `scale.x` was chosen for
    // a screen of the usual width. If the screen is twice as wide, `scale.x` must be twice as large.
    const Vector3 scale = transform.GetLocalScale();
    const float screenWidth = widthPerHeight * scale.y;
    const float usualWidth = Engine::Canvas::referenceSize.x;
    transform.SetLocalScale({scale.x * (screenWidth / usualWidth), scale.y, scale.z});
}

void TransformToResolutionSetter::OnCreate() {
    GetTransform().SetLocalPosition(Extensions::ApplyResolutionOffset(GetTransform().GetLocalPosition(), 1));
}

void PutToBottomComponent::OnEnable() { GetTransform().SetAsLastSibling(); }

namespace Zuzivaz {

REGISTER_COMPONENT(CurvedLayoutAddOn)
REGISTER_COMPONENT(LayoutGroupSizeController)

void CurvedLayoutAddOn::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, objects, curveFactor, yOffset); }

// Arranges the visible objects on an arc. Each object has its own parent, which determines its horizontal position, and whether the
// object is visible.
void CurvedLayoutAddOn::OnFieldsChanged() {
    auto visibleObjects = objects;
    std::erase_if(visibleObjects,
                  [](const auto& each) { return !each || !each->GetParent() || !each->GetParent()->IsActiveSelf(); });
    float stepsToMiddle = (static_cast<float>(visibleObjects.size()) - 1) / 2;   // negative after the middle
    for (const auto& each : visibleObjects) {
        each->GetTransform().SetLocalPosition({0, -std::abs(stepsToMiddle) * yOffset, 0});
        each->GetTransform().SetLocalEuler({0, 0, -curveFactor * stepsToMiddle});
        --stepsToMiddle;
    }
}

void LayoutGroupSizeController::ResizableLayoutElement::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, resizableTransform, resizeReferenceGO);
}

void LayoutGroupSizeController::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, elements); }

// The elements of this layout are next to each other on the screen. OnLateUpdate() gives hidden elements the size 0, so that they
// leave no gap. Remembers their normal sizes for later.
void LayoutGroupSizeController::OnCreate() {
    std::erase_if(elements, [](const auto& element) {   // leaves out elements with missing objects
        Assert::IsNotNull(element.resizableTransform, "resizableTransform");
        Assert::IsNotNull(element.resizeReferenceGO, "resizeReferenceGO");
        return !element.resizableTransform || !element.resizeReferenceGO;
    });
    for (auto& element : elements) element.baseSize = element.resizableTransform->GetSizeDelta();
}

// Gives an element the size 0 as long as the object that it belongs to is hidden, so that the layout leaves no gap for it.
void LayoutGroupSizeController::OnLateUpdate() {
    bool hasChanged = false;
    for (const auto& element : elements) {
        const Vector2 size = element.resizeReferenceGO->IsActiveSelf() ? element.baseSize : Vector2(0, 0);
        // Only compares the heights, so that other components can change the width of a visible element.
        if (element.resizableTransform->GetSizeDelta().y == size.y) continue;
        element.resizableTransform->SetSizeDelta(size);
        hasChanged = true;
    }
    if (const auto layout = GetComponent<Engine::LayoutGroup>(); layout && hasChanged) layout->Rebuild();
}

}  // namespace Zuzivaz
}  // namespace Corvex
