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

// Moves a value smoothly towards a goal. `seconds` is roughly the time it takes. Returns the new value.
float Approach(float at, float goal, float& speed, float seconds, float delta) {
    const float omega = 2 / std::max(seconds, 0.0001f), x = omega * delta;
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    const float distance = at - goal, kick = (speed + omega * distance) * delta;
    speed = (speed - omega * kick) * decay;
    const float next = goal + (distance + kick) * decay;
    if ((goal > at) != (next > goal)) return next;
    speed = 0;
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

// If the content is smaller than the view, it is treated as if it filled the view.
Rect ScrollView::GetContentRect() const {
    const Rect own = content->GetRect();
    const Vector2 scale = content->GetLocalScale();
    Rect rect = {Vector2(content->GetLocalPosition()) + own.min * scale, own.size * scale};
    const Vector2 missing = glm::max(GetTransform().GetSize() - rect.size, Vector2(0));
    rect.min -= missing * content->GetPivot();
    rect.size += missing;
    return rect;
}

Vector2 ScrollView::GetOvershoot(Vector2 delta) const {
    if (movementType == MovementType::Unrestricted) return {0, 0};
    const Rect view = GetTransform().GetRect(), rect = GetContentRect();
    const Vector2 fromMin = view.min - rect.min - delta, fromMax = view.GetMax() - rect.GetMax() - delta;
    Vector2 back = {0, 0};
    if (isHorizontal) back.x = fromMin.x < -0.001f ? fromMin.x : fromMax.x > 0.001f ? fromMax.x : 0;
    if (isVertical) back.y = fromMax.y > 0.001f ? fromMax.y : fromMin.y < -0.001f ? fromMin.y : 0;
    return back;
}

void ScrollView::MoveTo(Vector2 position) {
    const Vector2 now = content->GetAnchoredPosition();
    content->SetAnchoredPosition({isHorizontal ? position.x : now.x, isVertical ? position.y : now.y});
}

Vector2 ScrollView::GetNormalizedPosition() const {
    if (!content) return {0, 0};
    RefreshContent();
    const Rect view = GetTransform().GetRect(), rect = GetContentRect();
    const Vector2 hidden = rect.size - view.size;
    Vector2 share;
    for (int axis = 0; axis < 2; ++axis) {
        const float before = view.min[axis] - rect.min[axis];
        share[axis] = hidden[axis] > 0.001f ? before / hidden[axis] : before > 0 ? 1 : 0;
    }
    return share;
}

void ScrollView::SetNormalizedPosition(Vector2 share) {
    if (!content) return;
    RefreshContent();
    const Rect view = GetTransform().GetRect(), rect = GetContentRect();
    const Vector2 shift = view.min - share * (rect.size - view.size) - rect.min;
    Vector2 position = content->GetAnchoredPosition();
    for (int axis = 0; axis < 2; ++axis) {
        if (std::abs(shift[axis]) <= 0.01f) continue;
        position[axis] += shift[axis];
        velocity[axis] = 0;
    }
    content->SetAnchoredPosition(position);
}

void ScrollView::OnPotentialDrag(const PointerEvent&) {
    if (CanScroll()) StopMovement();
}

void ScrollView::OnBeginDrag(const PointerEvent& event) {
    if (!CanScroll()) return;
    isDragging = isFirstMove = true;
    contentStart = content->GetAnchoredPosition();
    pointerStart = GetTransform().InverseTransformPoint(event.worldPosition);
}

void ScrollView::OnDrag(const PointerEvent& event) {
    if (!isDragging || !CanScroll()) return;
    const Vector2 pointer = GetTransform().InverseTransformPoint(event.worldPosition);
    Vector2 position = contentStart + pointer - pointerStart;
    const Vector2 back = GetOvershoot(position - content->GetAnchoredPosition());
    position += back;
    if (movementType == MovementType::Elastic) {
        const Vector2 view = glm::max(GetTransform().GetSize(), Vector2(1));
        position -= glm::sign(back) * (1.0f - 1.0f / (glm::abs(back) * rubberDamping / view + 1.0f)) * view;
    }
    MoveTo(position);
}

void ScrollView::OnEndDrag(const PointerEvent&) {
    if (isDragging && content) TakeSpeed(static_cast<float>(Clock::GetUnscaledDelta()), true);
    isDragging = false;
}

// Updates the velocity from the finger's movement in this frame. The first and the last movement of a drag only count
// half, because they don't last for the whole frame. If the last movement is slower than the velocity, it is ignored.
void ScrollView::TakeSpeed(float time, bool isLastMove) {
    if (!hasInertia || time <= 0) return;
    const Vector2 speed = (content->GetAnchoredPosition() - lastPosition) / time;
    if (isLastMove && glm::length(speed) < glm::length(velocity)) return;
    const float moved = std::exchange(isFirstMove, false) || isLastMove ? time / 2 : time;
    velocity += (speed - velocity) * std::min(moved * 10, 1.0f);
}

void ScrollView::OnScroll(const PointerEvent& event) {
    if (!CanScroll()) return;
    const Vector2 notches = isVertical ? event.scroll : Vector2(event.scroll.x - event.scroll.y, 0);
    const Vector2 delta = -notches * unitsPerNotch * scrollSensitivity;
    StopMovement();
    MoveTo(content->GetAnchoredPosition() + delta + GetOvershoot(delta));
}

void ScrollView::OnDisable() {
    isDragging = false;
    StopMovement();
}

void ScrollView::OnLateUpdate() {
    const float time = static_cast<float>(Clock::GetUnscaledDelta());
    if (!content || time <= 0) return;
    isDragging ? TakeSpeed(time, false) : Glide(time);
    for (const int axis : {0, 1}) ShowScrollbar(axis);
    if (content->GetAnchoredPosition() == lastPosition) return;
    lastPosition = content->GetAnchoredPosition();
    changed(GetNormalizedPosition());
}

void ScrollView::Glide(float time) {
    const Vector2 back = GetOvershoot({0, 0});
    if (back == Vector2(0) && velocity == Vector2(0)) return;
    const Vector2 from = content->GetAnchoredPosition();
    Vector2 position = from;
    for (int axis = 0; axis < 2; ++axis) {
        if (movementType == MovementType::Elastic && back[axis] != 0) {
            position[axis] = Approach(from[axis], from[axis] + back[axis], velocity[axis], elasticity, time);
        } else {
            velocity[axis] *= hasInertia ? std::pow(decelerationRate, time) : 0;
            position[axis] += velocity[axis] * time;
        }
        if (std::abs(velocity[axis]) < slowest) velocity[axis] = 0;
    }
    if (movementType == MovementType::Clamped) position += GetOvershoot(position - from);
    MoveTo(position);
}

void ScrollView::FollowScrollbar(int axis, float share) {
    if (!CanScroll()) return;
    StopMovement();
    Vector2 position = GetNormalizedPosition();
    position[axis] = share;
    SetNormalizedPosition(position);
}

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

void ScrollView::GiveRoomTo(const Scrollbar& bar, int axis, bool isShown) {
    const float room = bar.GetTransform().GetSize()[1 - axis] * (isShown ? 1.0f : -1.0f);
    Vector2 min = GetTransform().GetOffsetMin(), max = GetTransform().GetOffsetMax();
    if (axis == 0) min.y += room;
    else max.x -= room;
    GetTransform().SetOffsets(min, max);
}

}  // namespace Engine
