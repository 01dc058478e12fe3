#include "engine/ui/ScrollView.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Layout.h"

namespace Engine {

REGISTER_COMPONENT(ScrollView)

namespace {

constexpr float unitsPerNotch = 90;
constexpr float slowest = 1;   // units per second; the content stops if it moves more slowly

// Moves a value towards a goal, like a critically damped spring, but never beyond the goal. `seconds` is roughly the time that this
// takes, and `delta` the length of the frame. Returns the new value, and updates `speed`.
float Approach(float at, float goal, float& speed, float seconds, float delta) {
    const float stiffness = 2 / std::max(seconds, 0.0001f), x = stiffness * delta;
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);   // nearly the same as exp(-x)
    const float distance = at - goal, change = (speed + stiffness * distance) * delta;
    speed = (speed - stiffness * change) * decay;
    const float next = goal + (distance + change) * decay;
    const bool isBeyondGoal = (goal > at) == (next > goal);
    if (!isBeyondGoal) return next;
    speed = 0;   // the value was already fast, and would have swung beyond the goal
    return goal;
}

}  // namespace

void ScrollView::Describe(Fields& fields) {
    AUTHORED(fields, content, isHorizontal, isVertical, movementType, hasInertia, elasticity, decelerationRate, rubberDamping,
             scrollSensitivity, horizontalScrollbar, verticalScrollbar, horizontalScrollbarVisibility,
             verticalScrollbarVisibility, changed);
}

void ScrollView::OnCreate() {
    if (horizontalScrollbar) horizontalScrollbar->dragged.Add(*this, [this](float share) { FollowScrollbar(0, share); });
    if (verticalScrollbar) verticalScrollbar->dragged.Add(*this, [this](float share) { FollowScrollbar(1, share); });
}

// Updates the layout of the content, because code may ask for the scroll position right after it has filled a list.
void ScrollView::RefreshContent() const {
    if (const auto group = content->GetComponent<LayoutGroup>()) group->Refresh();
}

// Returns the rectangle of the content, in the view's units. If the content is smaller than the view, it is treated as if it filled
// the view.
Rect ScrollView::GetContentRect() const {
    const Rect own = content->GetRect();
    const Vector2 scale = content->GetLocalScale();
    Rect rect = {Vector2(content->GetLocalPosition()) + own.min * scale, own.size * scale};
    const Vector2 missing = glm::max(GetTransform().GetSize() - rect.size, Vector2(0));
    rect.min -= missing * content->GetPivot();
    rect.size += missing;
    return rect;
}

// If the content moves by `plannedMove`, an end of it may get into the view, with a gap behind it. Returns how far the content must
// then move back to close the gap.
Vector2 ScrollView::GetWayBack(Vector2 plannedMove) const {
    if (movementType == MovementType::Unrestricted) return {0, 0};
    constexpr float roundingError = 0.001f;
    const Rect view = GetTransform().GetRect(), all = GetContentRect();
    // How much of the content is hidden beyond the edges of the view: at the left and below it, and at the right and above it.
    const Vector2 hiddenBefore = view.min - all.min, hiddenAfter = all.GetMax() - view.GetMax();
    // A gap appears if the content moves further than it was hidden. Without a gap, the result is negative.
    const Vector2 gapBefore = plannedMove - hiddenBefore, gapAfter = -plannedMove - hiddenAfter;
    Vector2 back = {0, 0};
    for (const int axis : {0, 1}) {
        const bool canScroll = axis == 0 ? isHorizontal : isVertical;
        if (!canScroll) continue;
        // GetContentRect() is at least as large as the view, so there is a gap at one end at most.
        if (gapBefore[axis] > roundingError) back[axis] = -gapBefore[axis];
        if (gapAfter[axis] > roundingError) back[axis] = gapAfter[axis];
    }
    return back;
}

void ScrollView::MoveTo(Vector2 position) {
    const Vector2 now = content->GetAnchoredPosition();
    content->SetAnchoredPosition({isHorizontal ? position.x : now.x, isVertical ? position.y : now.y});
}

// Returns which part of the content is visible: from (0, 0) for its lower left end to (1, 1) for its upper right end.
Vector2 ScrollView::GetNormalizedPosition() const {
    if (!content) return {0, 0};
    RefreshContent();
    const Rect view = GetTransform().GetRect(), rect = GetContentRect();
    const Vector2 hiddenSize = rect.size - view.size;
    Vector2 share;
    for (int axis = 0; axis < 2; ++axis) {
        const float hiddenBefore = view.min[axis] - rect.min[axis];   // at the left or below the view
        const bool isAllVisible = hiddenSize[axis] <= 0.001f;
        if (isAllVisible) {
            // There is nothing to scroll, but the player can still pull the content a little beyond the edge. Then the position is
            // one of the two ends.
            share[axis] = hiddenBefore > 0 ? 1 : 0;
        } else {
            share[axis] = hiddenBefore / hiddenSize[axis];
        }
    }
    return share;
}

// Scrolls to a position: (0, 0) shows the lower left end of the content, and (1, 1) the upper right end.
void ScrollView::SetNormalizedPosition(Vector2 share) {
    if (!content) return;
    RefreshContent();
    const Rect view = GetTransform().GetRect(), rect = GetContentRect();
    const Vector2 shift = view.min - share * (rect.size - view.size) - rect.min;
    Vector2 position = content->GetAnchoredPosition();
    for (int axis = 0; axis < 2; ++axis) {
        const bool isAlreadyThere = std::abs(shift[axis]) <= 0.01f;
        if (isAlreadyThere) continue;   // doesn't stop the content if it is moving
        position[axis] += shift[axis];
        velocity[axis] = 0;
    }
    content->SetAnchoredPosition(position);
}

void ScrollView::OnPotentialDrag(const PointerEvent&) {
    if (CanScroll()) StopMovement();
}

// Notes where the finger and the content are, so that OnDrag() can keep them together.
void ScrollView::OnBeginDrag(const PointerEvent& event) {
    if (!CanScroll()) return;
    isDragging = isFirstMove = true;
    contentStart = content->GetAnchoredPosition();
    pointerStart = GetTransform().InverseTransformPoint(event.worldPosition);
}

// Moves the content with the finger. If the player drags it beyond its end, an elastic view follows more and more slowly, like a
// rubber band.
void ScrollView::OnDrag(const PointerEvent& event) {
    if (!isDragging || !CanScroll()) return;
    const Vector2 pointer = GetTransform().InverseTransformPoint(event.worldPosition);
    Vector2 position = contentStart + pointer - pointerStart;
    const Vector2 plannedMove = position - content->GetAnchoredPosition();
    const Vector2 back = GetWayBack(plannedMove);
    position += back;   // now the content ends at the edge of the view
    if (movementType == MovementType::Elastic) {
        const Vector2 view = glm::max(GetTransform().GetSize(), Vector2(1));
        // The more the player pulls, the closer this gets to 1, which would be the whole size of the view.
        const Vector2 stretchedShare = 1.0f - 1.0f / (glm::abs(back) * rubberDamping / view + 1.0f);
        position -= glm::sign(back) * stretchedShare * view;
    }
    MoveTo(position);
}

void ScrollView::OnEndDrag(const PointerEvent&) {
    if (isDragging && content) UpdateVelocity(static_cast<float>(Clock::GetUnscaledDelta()), /*isLastMove=*/true);
    isDragging = false;
}

// Updates the velocity from the finger's movement in this frame.
void ScrollView::UpdateVelocity(float time, bool isLastMove) {
    if (!hasInertia || time <= 0) return;
    const Vector2 speed = (content->GetAnchoredPosition() - lastPosition) / time;
    // The finger is lifted during the last frame, so it has moved for less than `time`, and seems slower than it was.
    const bool seemsSlower = isLastMove && glm::length(speed) < glm::length(velocity);
    if (seemsSlower) return;
    const bool lastsHalfAFrame = isFirstMove || isLastMove;   // on average, because the finger comes or leaves during the frame
    isFirstMove = false;
    const float movedSeconds = lastsHalfAFrame ? time / 2 : time;
    constexpr float adaptationPerSecond = 10;   // a tenth of a second is enough to take over a new speed completely
    velocity += (speed - velocity) * std::min(movedSeconds * adaptationPerSecond, 1.0f);
}

// Called when the player turns the mouse wheel. That also moves lists that are only horizontal: turning the wheel down scrolls them
// to the right.
void ScrollView::OnScroll(const PointerEvent& event) {
    if (!CanScroll()) return;
    const Vector2 notches = isVertical ? event.scroll : Vector2(event.scroll.x - event.scroll.y, 0);
    const Vector2 plannedMove = -notches * unitsPerNotch * scrollSensitivity;
    StopMovement();
    // GetWayBack() keeps the content from moving beyond its end.
    MoveTo(content->GetAnchoredPosition() + plannedMove + GetWayBack(plannedMove));
}

void ScrollView::OnDisable() {
    isDragging = false;
    StopMovement();
}

// Called in each frame. If the player isn't dragging the content, it may still be moving.
void ScrollView::OnLateUpdate() {
    const float time = static_cast<float>(Clock::GetUnscaledDelta());
    if (!content || time <= 0) return;
    if (isDragging) {
        UpdateVelocity(time, /*isLastMove=*/false);
    } else {
        Glide(time);
    }
    for (const int axis : {0, 1}) ShowScrollbar(axis);
    if (content->GetAnchoredPosition() == lastPosition) return;
    lastPosition = content->GetAnchoredPosition();
    changed(GetNormalizedPosition());
}

// Moves the content after the player has let it go. It becomes slower and slower. If it was pulled beyond its end, it returns.
void ScrollView::Glide(float time) {
    const Vector2 back = GetWayBack(/*plannedMove=*/{0, 0});   // 0 if the content wasn't pulled beyond its end
    if (back == Vector2(0) && velocity == Vector2(0)) return;
    const Vector2 from = content->GetAnchoredPosition();
    Vector2 position = from;
    for (int axis = 0; axis < 2; ++axis) {
        if (movementType == MovementType::Elastic && back[axis] != 0) {
            float& speed = velocity[axis];   // Approach() also updates it
            position[axis] = Approach(from[axis], from[axis] + back[axis], speed, elasticity, time);
        } else {
            velocity[axis] *= hasInertia ? std::pow(decelerationRate, time) : 0;
            position[axis] += velocity[axis] * time;
        }
        if (std::abs(velocity[axis]) < slowest) velocity[axis] = 0;
    }
    if (movementType == MovementType::Clamped) position += GetWayBack(/*plannedMove=*/position - from);
    MoveTo(position);
}

// Called when the player drags a scrollbar.
void ScrollView::FollowScrollbar(int axis, float share) {
    if (!CanScroll()) return;
    StopMovement();
    Vector2 position = GetNormalizedPosition();
    position[axis] = share;
    SetNormalizedPosition(position);
}

// Updates a scrollbar, if there is one for this axis. It may be hidden while all of the content is visible.
void ScrollView::ShowScrollbar(int axis) {
    const auto& bar = axis == 0 ? horizontalScrollbar : verticalScrollbar;
    if (!bar) return;
    const float position = GetNormalizedPosition()[axis];
    const float visibleSize = GetTransform().GetSize()[axis], contentSize = std::max(GetContentRect().size[axis], 1.0f);
    const auto visibility = axis == 0 ? horizontalScrollbarVisibility : verticalScrollbarVisibility;
    const bool isShown = visibility == ScrollbarVisibility::Permanent || contentSize > visibleSize + 0.01f;
    if (bar->GetObject().IsActiveSelf() != isShown) {
        bar->GetObject().SetActive(isShown);
        if (visibility == ScrollbarVisibility::AutoHideAndExpandViewport) GiveRoomTo(*bar, axis, isShown);
    }
    bar->Show(position, visibleSize / contentSize);
}

// Makes the view smaller when the scrollbar beside it appears, and larger again when it disappears.
void ScrollView::GiveRoomTo(const Scrollbar& bar, int axis, bool isShown) {
    const float thickness = bar.GetTransform().GetSize()[1 - axis], change = isShown ? thickness : -thickness;
    Vector2 min = GetTransform().GetOffsetMin(), max = GetTransform().GetOffsetMax();
    if (axis == 0) min.y += change;   // the horizontal scrollbar is below the view, and the vertical one to its right
    else max.x -= change;
    GetTransform().SetOffsets(min, max);
}

}  // namespace Engine
