#pragma once

#include "engine/core/Event.h"
#include "engine/input/Input.h"
#include "engine/scene/Component.h"

namespace Engine {

// Lets its content be dragged within its rectangle, with inertia, and with a rubber band at the ends. Something in it,
// or its own object, has to be a raycast target; a Mask on it hides what lies outside.
class ScrollView : public Component, public IPotentialDragHandler, public IBeginDragHandler, public IDragHandler,
                   public IEndDragHandler, public IScrollHandler {
public:
    Handle<Transform> content;
    bool isHorizontal = false, isVertical = true;
    bool isElastic = true, hasInertia = true;
    float elasticity = 0.1f;         // seconds to swing back
    float decelerationRate = 0.135f; // the share of its speed that is left after a second
    float rubberBand = 0.55f;        // how far it follows a finger past its end

    Event<Vector2> changed;          // with the normalised position

    Vector2 GetNormalizedPosition() const;   // 0 to 1, from the lower left
    void SetNormalizedPosition(Vector2 share);
    void StopMovement() { velocity = {0, 0}; }
    Vector2 velocity = {0, 0};       // canvas units a second

    void OnPotentialDrag(const PointerEvent& event) override;
    void OnBeginDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnEndDrag(const PointerEvent& event) override;
    void OnScroll(const PointerEvent& event) override;
    void Describe(Fields& fields) override;

protected:
    virtual bool CanScroll() const { return IsActiveAndEnabled() && content; }
    void OnLateUpdate() override;
    void OnDisable() override;

private:
    void RefreshContent() const;
    Rect GetContentRect() const;               // at least as large as the view, in its units
    Vector2 GetOvershoot(Vector2 delta) const; // what brings the content back into the view once it has moved by that
    void MoveTo(Vector2 position);
    void TakeSpeed(float time, bool isLastWay);
    void Glide(float time);

    bool isDragging = false, isFirstWay = false;
    Vector2 contentStart = {0, 0}, pointerStart = {0, 0}, lastPosition = {0, 0};
};

}  // namespace Engine
