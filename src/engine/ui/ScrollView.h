#pragma once

#include "engine/core/Event.h"
#include "engine/input/Input.h"
#include "engine/scene/Component.h"
#include "engine/ui/Scrollbar.h"

namespace Engine {

// What happens if the player drags the content beyond its end: it moves freely, it pulls back like a rubber band, or it
// stops.
enum class MovementType { Unrestricted, Elastic, Clamped };

// Whether the scrollbar hides while the whole content is visible, and whether the view then uses the scrollbar's room.
enum class ScrollbarVisibility { Permanent, AutoHide, AutoHideAndExpandViewport };

// Lets the player scroll `content` by dragging. The object or one of its children must be a raycast target. Add a Mask
// to hide the content outside of the view.
class ScrollView : public Component, public IPotentialDragHandler, public IBeginDragHandler, public IDragHandler,
                   public IEndDragHandler, public IScrollHandler {
public:
    Handle<Transform> content;
    bool isHorizontal = false, isVertical = true;
    MovementType movementType = MovementType::Elastic;
    bool hasInertia = true;
    float elasticity = 0.1f;         // seconds that the rubber band takes to return
    float decelerationRate = 0.135f; // how much of the speed is left after one second
    float rubberDamping = 0.55f;     // how easily the rubber band stretches; 0 if it doesn't stretch at all
    float scrollSensitivity = 1;     // for the mouse wheel

    // Optional. The horizontal scrollbar must be below the view, and the vertical one to its right.
    Handle<Scrollbar> horizontalScrollbar, verticalScrollbar;
    ScrollbarVisibility horizontalScrollbarVisibility = ScrollbarVisibility::Permanent;
    ScrollbarVisibility verticalScrollbarVisibility = ScrollbarVisibility::Permanent;

    Event<Vector2> changed;          // passes GetNormalizedPosition()

    Vector2 GetNormalizedPosition() const;   // from (0, 0) at the lower left end of the content to (1, 1) at the upper right end
    void SetNormalizedPosition(Vector2 share);
    void StopMovement() { velocity = {0, 0}; }
    bool IsDragging() const { return isDragging; }
    Vector2 velocity = {0, 0};       // canvas units per second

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
    Rect GetContentRect() const;               // in the view's units; at least as large as the view
    Vector2 GetWayBack(Vector2 plannedMove) const;
    void MoveTo(Vector2 position);
    void MeasureVelocity(float time, bool isLastMove);
    void Glide(float time);
    void FollowScrollbar(int axis, float share);
    void ShowScrollbar(int axis);
    void GiveRoomTo(const Scrollbar& bar, int axis, bool isShown);   // makes the view smaller, or larger again if the bar is hidden

    bool isDragging = false, isFirstMove = false;
    Vector2 contentStart = {0, 0}, pointerStart = {0, 0}, lastPosition = {0, 0};
    Vector2 draggedTo = {0, 0};     // where the finger has moved the content
    Vector2 dragInFrame = {0, 0};   // how far the finger has moved the content since the last frame
    double dragEnd = -1;            // when the last drag ended, in seconds of Clock::GetWatchedTime()
};

}  // namespace Engine
