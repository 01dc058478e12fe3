#include "engine/ui/ScrollView.h"

#include <utility>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Layout.h"

namespace Engine {

REGISTER_COMPONENT(ScrollView)

namespace {

constexpr float unitsPerNotch = 90;
constexpr float slowest = 1;   // units per second; the content stops if it moves more slowly
constexpr float invisibleGap = 0.1f;   // units; content that is only this far beyond its end has returned
constexpr float maxSpeedToAim = 200;   // units per second; if the content is faster, players can't aim at its buttons
constexpr double longestInterruption = 0.12;   // in seconds; wet fingers and cracked screens can interrupt a drag for that long

// Moves a value towards a goal, as if a spring pulled it there: first fast, and then more and more slowly. Returns the value for
// this frame, and updates its speed. `seconds` is roughly the time until it arrives, and `delta` is the length of the frame.
float Approach(float at, float goal, float& speed, float seconds, float delta) {
    // This is the equation of a critically damped spring. After the time t, with the stiffness s:
    //     distance(t) = (distance + change) · exp(-s·t)        change = (speed + s · distance) · t
    //     speed(t)    = (speed - s · change) · exp(-s·t)
    const float stiffness = 2 / std::max(seconds, 0.0001f);
    const float x = stiffness * delta;
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);   // nearly the same as exp(-x)
    const float distance = at - goal;
    const float change = (speed + stiffness * distance) * delta;
    speed = (speed - stiffness * change) * decay;
    const float next = goal + (distance + change) * decay;

    // If the value was already fast, it may be on the other side of the goal now.
    const bool wasBelowGoal = at < goal, isAboveGoal = next > goal;
    const bool isBeyondGoal = wasBelowGoal == isAboveGoal;
    if (!isBeyondGoal) return next;
    speed = 0;
    return goal;
}

}  // namespace

void ScrollView::Describe(Fields& fields) {
    LIST_FIELDS(fields, content, isHorizontal, isVertical, movementType, hasInertia, elasticity, decelerationRate, rubberDamping,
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
    // The pivot is the point of the content that stays where it is when the size changes: from (0, 0) at the lower left to (1, 1).
    rect.min -= missing * content->GetPivot();
    rect.size += missing;
    return rect;
}

// The player scrolls a list or a page (the content), of which only a part is visible (the view). If they scroll too far, there is a
// gap between the end of the content and the edge of the view. Returns how far the content must move to close this gap, after it
// has moved by `plannedMove`.
Vector2 ScrollView::GetWayBack(Vector2 plannedMove) const {
    if (movementType == MovementType::Unrestricted) return {0, 0};
    const Rect view = GetTransform().GetRect(), all = GetContentRect();
    // For example, 50 units of the content are hidden at the left of the view. If it moves to the right by 80, there is a gap of 30
    // at the left. If it moves by less than 50, the result is negative, and there is no gap.
    const Vector2 hiddenAtLeftAndBottom = view.min - all.min;
    const Vector2 hiddenAtRightAndTop = all.GetMax() - view.GetMax();
    const Vector2 gapAtLeftAndBottom = plannedMove - hiddenAtLeftAndBottom;
    const Vector2 gapAtRightAndTop = -plannedMove - hiddenAtRightAndTop;

    constexpr float roundingError = 0.001f;
    Vector2 back = {0, 0};
    for (const int axis : {0, 1}) {
        const bool canScroll = axis == 0 ? isHorizontal : isVertical;
        if (!canScroll) continue;
        // There is only one gap, because GetContentRect() is never smaller than the view.
        if (gapAtLeftAndBottom[axis] > roundingError) back[axis] = -gapAtLeftAndBottom[axis];
        if (gapAtRightAndTop[axis] > roundingError) back[axis] = gapAtRightAndTop[axis];
    }
    return back;
}

void ScrollView::MoveTo(Vector2 position) {
    const Vector2 now = content->GetAnchoredPosition();
    content->SetAnchoredPosition({isHorizontal ? position.x : now.x, isVertical ? position.y : now.y});
}

// The player scrolls a list or a page (the content), of which only a part is visible (the view). Returns how far they have
// scrolled: (0, 0) if they see the lower left end of the content, and (1, 1) if they see the upper right end.
Vector2 ScrollView::GetNormalizedPosition() const {
    if (!content) return {0, 0};
    RefreshContent();   // its size may be outdated
    const Rect view = GetTransform().GetRect(), all = GetContentRect();
    const Vector2 hiddenSize = all.size - view.size;
    Vector2 position;
    for (const int axis : {0, 1}) {
        const float hiddenBefore = view.min[axis] - all.min[axis];   // at the left of the view, or below it
        const bool isAllVisible = hiddenSize[axis] <= 0.001f;
        if (isAllVisible) {
            // There is nothing to scroll. But the player can still pull the content a little, like a rubber band. To the left or
            // down, they pull it beyond its right or upper end, which is 1.
            position[axis] = hiddenBefore > 0 ? 1 : 0;
        } else {
            position[axis] = hiddenBefore / hiddenSize[axis];
        }
    }
    return position;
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

// A touch stops the content. If it was moving fast, the player only wanted to stop it. So the touch mustn't press the button that
// happens to be under the finger, unless that doesn't move with the content. And a second tap mustn't buy anything there before the
// player has seen what it is. The same is true if the touch is only the rest of a drag that was interrupted for a moment.
void ScrollView::OnPotentialDrag(const PointerEvent& event) {
    if (!CanScroll()) return;
    const bool isOnContent = event.target && event.target->GetTransform().IsChildOf(*content);
    const bool continuesDrag = Clock::GetWatchedTime() - dragEnd <= longestInterruption;
    if (isOnContent && (continuesDrag || glm::length(velocity) > maxSpeedToAim)) {
        Input::PreventPress(event.touch.id);
        Input::CoverScreen();
    }
    StopMovement();
}

// Notes where the finger and the content are, so that OnDrag() can keep them together.
void ScrollView::OnBeginDrag(const PointerEvent& event) {
    if (!CanScroll()) return;
    isDragging = true;
    isFirstMove = true;   // MeasureVelocity() must know, because the finger wasn't there for the whole frame
    contentStart = draggedTo = content->GetAnchoredPosition();
    dragInFrame = {0, 0};
    pointerStart = GetTransform().InverseTransformPoint(event.worldPosition);
}

// Called when the player moves the finger while scrolling. The content follows the finger, but not completely beyond its end.
void ScrollView::OnDrag(const PointerEvent& event) {
    if (!isDragging || !CanScroll()) return;
    // While the game doesn't let the player scroll, the drag begins again with each movement. Otherwise the content would jump to
    // the finger afterwards.
    if (!isHorizontal && !isVertical) return OnBeginDrag(event);
    // The game may have moved the content since the last call, for example to make up for removed rows, or in an animation. The
    // drag goes on from there. Otherwise the content would jump back.
    const Vector2 movedByGame = content->GetAnchoredPosition() - draggedTo;
    contentStart += movedByGame;
    const Vector2 pointer = GetTransform().InverseTransformPoint(event.worldPosition);
    const Vector2 positionAtFinger = contentStart + pointer - pointerStart;
    const Vector2 plannedMove = positionAtFinger - content->GetAnchoredPosition();
    const Vector2 wayBack = GetWayBack(plannedMove);   // from the finger to where the content ends at the edge of the view
    Vector2 position = positionAtFinger + wayBack;
    if (movementType == MovementType::Elastic) {
        // The content follows the finger beyond its end, but resists like a rubber band: it moves less and less, and never further
        // than the size of the view. `stretchedShare` is 0 while the finger is at the end, and approaches 1 when it is far beyond.
        const Vector2 view = glm::max(GetTransform().GetSize(), Vector2(1));
        const Vector2 stretchedShare = 1.0f - 1.0f / (glm::abs(wayBack) * rubberDamping / view + 1.0f);
        position -= glm::sign(wayBack) * stretchedShare * view;   // towards the finger
    }
    const Vector2 from = content->GetAnchoredPosition();
    MoveTo(position);
    draggedTo = content->GetAnchoredPosition();
    dragInFrame += draggedTo - from;
}

void ScrollView::OnEndDrag(const PointerEvent&) {
    if (isDragging && content) MeasureVelocity(static_cast<float>(Clock::GetUnscaledDelta()), /*isLastMove=*/true);
    isDragging = false;
    dragEnd = Clock::GetWatchedTime();
}

// While the player drags the content, this measures its speed in each frame. When they lift the finger, the content keeps moving
// with this velocity. `time` is the length of the frame.
void ScrollView::MeasureVelocity(float time, bool isLastMove) {
    if (!hasInertia || time <= 0) return;
    const Vector2 speed = std::exchange(dragInFrame, Vector2(0)) / time;
    // The player lifts the finger at some time during the last frame. After that, it doesn't move the content any more. So the
    // speed seems lower than it was.
    const bool seemsSlower = isLastMove && glm::length(speed) < glm::length(velocity);
    if (seemsSlower) return;

    // In the first and the last frame, the finger was only there for half of the time, on average.
    const float movedSeconds = isFirstMove || isLastMove ? time / 2 : time;
    isFirstMove = false;
    constexpr float adaptationPerSecond = 10;   // so after a tenth of a second, the velocity is the new speed
    velocity += (speed - velocity) * std::min(movedSeconds * adaptationPerSecond, 1.0f);
}

// Called when the player turns the mouse wheel.
void ScrollView::OnScroll(const PointerEvent& event) {
    if (!CanScroll()) return;
    // Most wheels only turn up and down. If the content only scrolls horizontally, turning the wheel down scrolls to the right.
    const Vector2 notches = isVertical ? event.scroll : Vector2(event.scroll.x - event.scroll.y, 0);
    const Vector2 plannedMove = -notches * unitsPerNotch * scrollSensitivity;
    StopMovement();
    const Vector2 wayBack = GetWayBack(plannedMove);   // not 0 if the content would move beyond its end
    MoveTo(content->GetAnchoredPosition() + plannedMove + wayBack);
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
        MeasureVelocity(time, /*isLastMove=*/false);   // the content keeps it when the player lifts the finger
    } else {
        Glide(time);
    }
    for (const int axis : {0, 1}) ShowScrollbar(axis);
    if (content->GetAnchoredPosition() == lastPosition) return;
    lastPosition = content->GetAnchoredPosition();
    changed(GetNormalizedPosition());
}

// Called in each frame while the player isn't dragging the content. After they have let it go, it keeps moving, more and more
// slowly. If they have pulled it beyond its end, it returns.
void ScrollView::Glide(float time) {
    const Vector2 wayBack = GetWayBack(/*plannedMove=*/{0, 0});   // 0 if the content isn't beyond its end
    if (wayBack == Vector2(0) && velocity == Vector2(0)) return;
    const Vector2 from = content->GetAnchoredPosition();
    Vector2 position = from;
    for (const int axis : {0, 1}) {
        float& speed = velocity[axis];
        const bool mustReturn = movementType == MovementType::Elastic && wayBack[axis] != 0;
        const bool hasReturned = mustReturn && speed == 0 && std::abs(wayBack[axis]) < invisibleGap;
        if (hasReturned) {
            position[axis] += wayBack[axis];   // otherwise, the content would creep on for seconds, although nobody sees it
        } else if (mustReturn) {
            position[axis] = Approach(from[axis], from[axis] + wayBack[axis], speed, elasticity, time);   // also changes the speed
        } else {
            speed *= hasInertia ? std::pow(decelerationRate, time) : 0;
            position[axis] += speed * time;
        }
        if (std::abs(speed) < slowest) speed = 0;
    }
    if (movementType == MovementType::Clamped) position += GetWayBack(/*plannedMove=*/position - from);   // stops it at its end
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
