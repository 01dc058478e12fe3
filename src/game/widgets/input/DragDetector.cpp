#include "game/widgets/input/DragDetector.h"

#include <limits>

#include "engine/graphics/Canvas.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/input/BaseUiPointerDetector.h"

namespace Corvex::Zuzivaz {

using Engine::Touch;
using Engine::TouchPhase;
using Engine::Vector2;

REGISTER_COMPONENT(DragDetector)

namespace {

constexpr float squaredStartDistance = 300;   // square of the distance in canvas units after which a drag starts

// Returns the touch that can drag the screen, or null. If several fingers touch the screen, one of them must be the
// first finger, which has the ID 0.
const Touch* FindTouch() {
    const auto& touches = Engine::Input::GetTouches();
    const bool isFollowed = touches.size() == 1 || std::ranges::any_of(touches, [](auto& each) { return each.id == 0; });
    return isFollowed ? &touches.front() : nullptr;
}

}  // namespace

std::map<Popup::UiBlocker, CommandLibrary::Holders> DragDetector::registeresBlockers;
bool DragDetector::isDraggingHorizontal = false;
Engine::Handle<DragDetector> DragDetector::current;

CommandLibrary::Token DragDetector::SetActiveBlock(Popup::UiBlocker blocker) { return registeresBlockers[blocker].Hold(); }

bool DragDetector::GetPreventDragging() {
    return std::ranges::any_of(registeresBlockers, [](const auto& each) { return each.second.IsHeld(); });
}

bool DragDetector::HasHorizontalDrag() {
    if (isDraggingHorizontal) return true;
    const Touch* touch = FindTouch();
    const bool isFree = touch && current && current->IsActiveAndEnabled() && !current->dragging;
    return isFree && current->IsScrollingAllowed(*touch) &&
           current->FindDirection(touch->delta / Engine::Canvas::GetScaleFactor()) == DragDirection::Horizontal;
}

void DragDetector::Describe(Engine::Fields& fields) { AUTHORED(fields, blockers); }

bool DragDetector::IsScrollingAllowed(const Touch& touch) const {
    if (GetPreventDragging() || inputDragged.IsEmpty() || ButtonBlockManager::IsUserInteracting()) return false;
    if (FTUEManager::GetInstance()->IsRunning()) return false;
    return std::ranges::none_of(blockers, [&](auto& each) { return each && each->IsUnderPointer(touch); });
}

void DragDetector::OnUpdate() {
    const Touch* touch = FindTouch();
    if (touch && IsScrollingAllowed(*touch)) {
        Follow(*touch);
    } else if (dragging) {
        const DragEventArgs args{.direction = direction, .phase = DragPhase::Ended};
        End();
        inputDragged(args);
    }
}

void DragDetector::Follow(const Touch& touch) {
    bool wasDragging = dragging.has_value();
    DragEventArgs args;
    switch (touch.phase) {
        case TouchPhase::Began:
            dragDelta = {0, 0};
            couldTap = !ButtonBlockManager::GetButtonsBlocked();
            [[fallthrough]];
        case TouchPhase::Moved: Move(touch.delta, args); break;
        case TouchPhase::Stationary: args.direction = direction; break;
        case TouchPhase::Ended:
            // In a fast swipe, the finger may move and leave the screen in the same frame. Ignore the movement if a button has just
            // handled the touch as a tap.
            if (touch.delta != Vector2(0) && (dragging || !couldTap || !ButtonBlockManager::GetButtonsBlocked())) {
                Move(touch.delta, args);
                if (dragging) inputDragged(args);
                wasDragging |= dragging.has_value();
            }
            [[fallthrough]];
        case TouchPhase::Canceled:
            args = {.direction = direction, .phase = DragPhase::Ended};
            End();
            break;
    }
    if (wasDragging || dragging) inputDragged(args);
}

void DragDetector::Move(Vector2 pixels, DragEventArgs& args) {
    const Vector2 delta = pixels / Engine::Canvas::GetScaleFactor();
    if (direction != DragDirection::None) {
        args.phase = DragPhase::Ongoing;
    } else if (direction = FindDirection(delta); direction != DragDirection::None) {
        args.phase = DragPhase::Started;
        isDraggingHorizontal = direction == DragDirection::Horizontal;
        dragging.emplace();
    }
    dragDelta += delta;
    args.direction = direction;
    if (args.phase != DragPhase::None) args.amount = direction == DragDirection::Horizontal ? delta.x : delta.y;
}

DragDirection DragDetector::FindDirection(Vector2 delta) const {
    const Vector2 distance = dragDelta + delta;
    if (glm::dot(distance, distance) <= squaredStartDistance || Engine::IsNearly(delta.x, delta.y)) return DragDirection::None;
    return std::abs(delta.x) > std::abs(delta.y) ? DragDirection::Horizontal : DragDirection::Vertical;
}

void DragDetector::End() {
    dragging.reset();
    isDraggingHorizontal = false;
    direction = DragDirection::None;
    dragDelta = {0, 0};
}

}  // namespace Corvex::Zuzivaz
