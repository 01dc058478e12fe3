#pragma once

#include "engine/core/Event.h"
#include "engine/input/Input.h"
#include "engine/scene/Component.h"

namespace Engine {

// Belongs to a ScrollView, which names it. The handle shows which part of the content is visible. The player drags the handle, or
// touches the bar beside it, to scroll.
class Scrollbar : public Component, public IPotentialDragHandler, public IDragHandler {
public:
    Event<float> dragged;   // passes the new position: 0 at the left or lower end, 1 at the other

    void Show(float position, float newSize);   // newSize: the visible share of the content, 0 to 1

    void OnPotentialDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void Describe(Fields& fields) override;

private:
    float GetShare(const PointerEvent& event) const;   // where the finger is along the bar, 0 to 1

    Handle<Transform> handle;   // a child of the bar
    bool isVertical = true;
    float size = 1;
    float grip = 0;             // from the middle of the handle to the finger
};

}  // namespace Engine
