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
    const bool hasFirstFinger = std::ranges::any_of(touches, [](auto& touch) { return touch.id == 0; });
    return touches.size() == 1 || hasFirstFinger ? &touches.front() : nullptr;
}

}  // namespace

std::map<Popup::UiBlocker, CommandLibrary::Holders> DragDetector::registeresBlockers;
bool DragDetector::isDraggingHorizontal = false;
Engine::Handle<DragDetector> DragDetector::current;

CommandLibrary::Token DragDetector::SetActiveBlock(Popup::UiBlocker blocker) { return registeresBlockers[blocker].Hold(); }

bool DragDetector::GetPreventDragging() {
    return std::ranges::any_of(registeresBlockers, [](const auto& each) { return each.second.IsHeld(); });
}

// Lists ask this before they scroll, because a horizontal drag turns the page instead. They may ask before OnUpdate() has started
// the drag in this frame. So this function checks whether it will start.
bool DragDetector::HasHorizontalDrag() {
    if (isDraggingHorizontal) return true;
    const Touch* touch = FindTouch();
    const bool canDragStart = touch && current && current->IsActiveAndEnabled() && !current->dragging;
    if (!canDragStart || !current->IsScrollingAllowed(*touch)) return false;
    const Vector2 movement = touch->delta / Engine::Canvas::GetScaleFactor();
    return current->FindDirection(movement) == DragDirection::Horizontal;
}

void DragDetector::Describe(Engine::Fields& fields) { AUTHORED(fields, blockers); }

bool DragDetector::IsScrollingAllowed(const Touch& touch) const {
    if (GetPreventDragging() || inputDragged.IsEmpty() || ButtonBlockManager::IsUserInteracting()) return false;
    if (FTUEManager::GetInstance()->IsRunning()) return false;
    return std::ranges::none_of(blockers, [&](auto& each) { return each && each->IsUnderPointer(touch); });
}

// Follows the player's finger. If dragging isn't allowed any more, for example because a popup has opened, ends the drag.
void DragDetector::OnUpdate() {
    const Touch* touch = FindTouch();
    if (touch && IsScrollingAllowed(*touch)) {
        Follow(*touch);
    } else if (dragging) {
        const DragEventArgs end{.direction = direction, .phase = DragPhase::Ended};
        Reset();
        inputDragged(end);
    }
}

// Reports what the finger does, once it has moved far enough to start a drag. `dragging` is only set during a drag.
void DragDetector::Follow(const Touch& touch) {
    bool mustReport = dragging.has_value();   // stays true if the drag ends below
    DragEventArgs args;
    switch (touch.phase) {
        case TouchPhase::Began:
            totalMovement = {0, 0};
            couldTap = !ButtonBlockManager::GetButtonsBlocked();
            Move(touch.delta, args);
            break;
        case TouchPhase::Moved: Move(touch.delta, args); break;
        case TouchPhase::Stationary: args.direction = direction; break;
        case TouchPhase::Ended: {
            // A tapped button blocks all buttons. So if they worked when the touch began, but are blocked now, the player has
            // tapped one.
            const bool wasTap = !dragging && couldTap && ButtonBlockManager::GetButtonsBlocked();
            // In a fast swipe, the finger may move and leave the screen in the same frame. In that case, the movement is reported
            // here, and the end of the drag below.
            if (touch.delta != Vector2(0) && !wasTap) {
                Move(touch.delta, args);
                if (dragging) inputDragged(args);
                mustReport |= dragging.has_value();
            }
            args = {.direction = direction, .phase = DragPhase::Ended};
            Reset();
            break;
        }
        case TouchPhase::Canceled:
            args = {.direction = direction, .phase = DragPhase::Ended};
            Reset();
            break;
    }
    if (mustReport || dragging) inputDragged(args);
}

// Adds the finger's movement in this frame. A drag starts when the finger has moved far enough, and then keeps its direction.
// `args` gets what has to be reported.
void DragDetector::Move(Vector2 pixels, DragEventArgs& args) {
    const Vector2 movement = pixels / Engine::Canvas::GetScaleFactor();
    if (direction != DragDirection::None) {
        args.phase = DragPhase::Ongoing;
    } else {
        direction = FindDirection(movement);
        if (direction != DragDirection::None) {
            args.phase = DragPhase::Started;
            isDraggingHorizontal = direction == DragDirection::Horizontal;
            dragging.emplace();   // blocks all buttons
        }
    }
    totalMovement += movement;
    args.direction = direction;
    if (args.phase != DragPhase::None) args.amount = direction == DragDirection::Horizontal ? movement.x : movement.y;
}

// Returns the direction of a drag that would start with this movement, or `None` if the finger hasn't moved far enough yet.
DragDirection DragDetector::FindDirection(Vector2 movement) const {
    const Vector2 total = totalMovement + movement;
    const bool isFarEnough = glm::dot(total, total) > squaredStartDistance;
    const bool isDiagonal = Engine::IsNearly(movement.x, movement.y);   // the other diagonal counts as vertical
    if (!isFarEnough || isDiagonal) return DragDirection::None;
    return std::abs(movement.x) > std::abs(movement.y) ? DragDirection::Horizontal : DragDirection::Vertical;
}

void DragDetector::Reset() {
    dragging.reset();
    isDraggingHorizontal = false;
    direction = DragDirection::None;
    totalMovement = {0, 0};
}

}  // namespace Corvex::Zuzivaz
