#pragma once

#include "engine/core/Event.h"
#include "engine/input/Input.h"
#include "engine/scene/Component.h"

namespace Engine {

// Lets its content be dragged within its rectangle, with inertia, and with a rubber band at the ends.
class ScrollView : public Component, public IPointerDownHandler, public IBeginDragHandler, public IDragHandler, public IEndDragHandler {
public:
    Handle<Transform> content;
    bool isHorizontal = false, isVertical = true;
    bool isElastic = true, hasInertia = true;
    float elasticity = 0.1f;         // seconds to swing back
    float decelerationRate = 0.135f; // the share of its speed that is left after a second
    static constexpr float rubberBand = 0.55f;

    Event<Vector2> changed;          // with the normalised position

    Vector2 GetNormalizedPosition() const;   // 0 to 1, from the lower left
    void SetNormalizedPosition(Vector2 share);
    void StopMovement() { velocity = {0, 0}; }
    Vector2 velocity = {0, 0};       // canvas units a second

    void OnPointerDown(const PointerEvent& event) override;
    void OnBeginDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnEndDrag(const PointerEvent& event) override;
    void Describe(Fields& fields) override;

protected:
    void OnLateUpdate() override;

private:
    Vector2 GetOvershoot(Vector2 delta) const;

    bool isDragging = false;
    Vector2 contentStart = {0, 0}, pointerStart = {0, 0}, lastPosition = {0, 0};
};

}  // namespace Engine
