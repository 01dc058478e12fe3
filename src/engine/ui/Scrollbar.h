#pragma once

#include "engine/core/Event.h"
#include "engine/input/Input.h"
#include "engine/scene/Component.h"

namespace Engine {

// The scrollbar of a ScrollView. Its handle shows which part of the content is visible. To scroll, the player drags the
// handle, or touches the bar beside it.
class Scrollbar : public Component, public IPotentialDragHandler, public IDragHandler {
public:
    Event<float> dragged;   // passes the new position: 0 is left or bottom, 1 is right or top

    void Show(float position, float newSize);   // newSize is the visible part of the content, from 0 to 1

    void OnPotentialDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void Describe(Fields& fields) override;

private:
    float GetShare(const PointerEvent& event) const;   // where the finger is along the bar, 0 to 1

    Handle<Transform> handle;   // a child of the bar
    bool isVertical = true;
    float size = 1;
    float grip = 0;             // distance from the middle of the handle to the finger
};

}  // namespace Engine
