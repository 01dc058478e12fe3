#include "engine/ui/Scrollbar.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Engine {

REGISTER_COMPONENT(Scrollbar)

void Scrollbar::Describe(Fields& fields) { LIST_FIELDS(fields, handle, isVertical); }

// Moves the handle. `position` goes from 0 (left or bottom) to 1, and `newSize` is the share of the content that is visible.
void Scrollbar::Show(float position, float newSize) {
    size = newSize;
    const int axis = isVertical ? 1 : 0;
    Vector2 min = {0, 0}, max = {1, 1};
    min[axis] = std::clamp(position, 0.0f, 1.0f) * (1 - size);
    max[axis] = min[axis] + size;
    handle->SetAnchors(min, max);
}

// Returns where the finger is along the bar: from 0 (left or bottom) to 1, or further if the finger is beyond the ends.
float Scrollbar::GetShare(const PointerEvent& event) const {
    const int axis = isVertical ? 1 : 0;
    const Rect rect = GetTransform().GetRect();
    const Vector2 finger = Vector2(GetTransform().InverseTransformPoint(event.worldPosition)) - rect.min;
    return finger[axis] / std::max(rect.size[axis], 1.0f);
}

void Scrollbar::OnPotentialDrag(const PointerEvent& event) {
    grip = GetShare(event) - handle->GetAnchorMin()[isVertical ? 1 : 0] - size / 2;
    if (std::abs(grip) > size / 2) grip = 0;   // a touch beside the handle moves the middle of the handle to the finger
    OnDrag(event);
}

void Scrollbar::OnDrag(const PointerEvent& event) {
    if (size < 1) dragged(std::clamp((GetShare(event) - grip - size / 2) / (1 - size), 0.0f, 1.0f));
}

}  // namespace Engine
