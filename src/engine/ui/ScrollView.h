#pragma once

#include "engine/core/Event.h"
#include "engine/input/Input.h"
#include "engine/scene/Component.h"
#include "engine/ui/Scrollbar.h"

namespace Engine {

enum class MovementType { Unrestricted, Elastic, Clamped };   // how the content moves when it is dragged beyond its end

// Whether the scrollbar hides while the whole content is visible, and whether the view then takes its room.
enum class ScrollbarVisibility { Permanent, AutoHide, AutoHideAndExpandViewport };

// Lets its content be dragged within its rectangle, with inertia, and with a rubber band at the ends. Something in it,
// or its own object, has to be a raycast target; a Mask on it hides what lies outside.
class ScrollView : public Component, public IPotentialDragHandler, public IBeginDragHandler, public IDragHandler,
                   public IEndDragHandler, public IScrollHandler {
public:
    Handle<Transform> content;
    bool isHorizontal = false, isVertical = true;
    MovementType movementType = MovementType::Elastic;
    bool hasInertia = true;
    float elasticity = 0.1f;         // seconds to swing back
    float decelerationRate = 0.135f; // the share of its speed that is left after a second
    float rubberDamping = 0.55f;     // how far it follows a finger past its end
    float scrollSensitivity = 1;     // for the mouse wheel

    // Optional. The horizontal scrollbar must be below the view, and the vertical one to its right.
    Handle<Scrollbar> horizontalScrollbar, verticalScrollbar;
    ScrollbarVisibility horizontalScrollbarVisibility = ScrollbarVisibility::Permanent;
    ScrollbarVisibility verticalScrollbarVisibility = ScrollbarVisibility::Permanent;

    Event<Vector2> changed;          // with the normalised position

    Vector2 GetNormalizedPosition() const;   // 0 to 1, from the lower left
    void SetNormalizedPosition(Vector2 share);
    void StopMovement() { velocity = {0, 0}; }
    bool IsDragging() const { return isDragging; }
    Vector2 velocity = {0, 0};       // canvas units a second

    void OnPotentialDrag(const PointerEvent& event) override;
    void OnBeginDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnEndDrag(const PointerEvent& event) override;
    void OnScroll(const PointerEvent& event) override;
    void Describe(Fields& fields) override;

protected:
    virtual bool CanScroll() const { return IsActiveAndEnabled() && content; }
    void OnCreate() override;
    void OnLateUpdate() override;
    void OnDisable() override;

private:
    void RefreshContent() const;
    Rect GetContentRect() const;               // at least as large as the view, in its units
    Vector2 GetOvershoot(Vector2 delta) const; // what brings the content back into the view once it has moved by that
    void MoveTo(Vector2 position);
    void TakeSpeed(float time, bool isLastWay);
    void Glide(float time);
    void FollowScrollbar(int axis, float share);
    void ShowScrollbar(int axis);
    void GiveRoomTo(const Scrollbar& bar, int axis, bool isShown);   // or takes the room back

    bool isDragging = false, isFirstWay = false;
    Vector2 contentStart = {0, 0}, pointerStart = {0, 0}, lastPosition = {0, 0};
};

}  // namespace Engine
