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

// The same for a finger that is pressing a button. Fingers often slip by 20 units during a slow tap, and a drag would prevent the
// click.
constexpr float squaredStartDistanceOnButton = 900;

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
Engine::Handle<DragDetector> DragDetector::activeDetector;

CommandLibrary::Token DragDetector::SetActiveBlock(Popup::UiBlocker blocker) { return registeresBlockers[blocker].Hold(); }

bool DragDetector::GetPreventDragging() {
    return std::ranges::any_of(registeresBlockers, [](const auto& each) { return each.second.IsHeld(); });
}

// Returns true if the player drags a finger to the left or to the right, which turns the page. Lists ask this, because they don't
// scroll then. If a list asks before OnUpdate() has run in this frame, predicts whether OnUpdate() will start such a drag.
bool DragDetector::HasHorizontalDrag() {
    if (isDraggingHorizontal) return true;
    const Touch* touch = FindTouch();
    const auto& detector = activeDetector;   // the one that was enabled last
    const bool canDragStart = touch && detector && detector->IsActiveAndEnabled() && !detector->dragging;
    if (!canDragStart || !detector->IsScrollingAllowed(*touch)) return false;
    const Vector2 movement = touch->delta / Engine::Canvas::GetScaleFactor();
    return FindDirection(detector->totalMovement + movement, movement) == DragDirection::Horizontal;
}

void DragDetector::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, blockers); }

bool DragDetector::IsScrollingAllowed(const Touch& touch) const {
    if (GetPreventDragging() || inputDragged.IsEmpty() || ButtonBlockManager::IsUserInteracting()) return false;
    if (FTUEManager::GetInstance()->IsRunning()) return false;
    if (Engine::Input::IsPinching()) return false;   // players who want to zoom the map mustn't land on another page
    return std::ranges::none_of(blockers, [&](auto& each) { return each && each->IsUnderPointer(touch); });
}

// Follows the player's finger. If dragging isn't allowed any more, for example because a popup has opened, ends the drag.
void DragDetector::OnUpdate() {
    const Touch* touch = FindTouch();
    if (touch && IsScrollingAllowed(*touch)) {
        Follow(*touch);
    } else if (dragging) {
        EndDrag();
    }
}

// Called in each frame in which a finger touches the screen, and when it is lifted. Starts, continues or ends a drag.
void DragDetector::Follow(const Touch& touch) {
    if (touch.phase == TouchPhase::Began) {
        totalMovement = {0, 0};
        didButtonsWorkAtStart = !ButtonBlockManager::GetButtonsBlocked();
    }
    const bool isLifted = touch.phase == TouchPhase::Ended;
    const bool isOver = isLifted || touch.phase == TouchPhase::Canceled;
    if (!isOver) return StartOrContinueDrag(touch);

    const bool wasDragging = dragging.has_value();
    // In a fast swipe, the finger may move and leave the screen in the same frame. But if it has just pressed a button, the player
    // doesn't want to drag anything.
    const bool hasMovedAtEnd = isLifted && touch.delta != Vector2(0) && !HasPressedButton();
    if (hasMovedAtEnd) StartOrContinueDrag(touch);
    // The last movement may have started a drag. Or a listener has disabled this object meanwhile, which has reset `dragging`.
    const bool wasDragged = wasDragging || dragging;
    if (wasDragged) {
        EndDrag();   // also tells the listeners
    } else {
        Reset();
    }
}

// A tapped button blocks all buttons for a moment. So if the buttons worked when the finger touched the screen, but are blocked
// now, the player has pressed one. During a drag, the buttons are always blocked, so that doesn't count.
bool DragDetector::HasPressedButton() const {
    return !dragging && didButtonsWorkAtStart && ButtonBlockManager::GetButtonsBlocked();
}

void DragDetector::EndDrag() {
    const DragEventArgs end{.direction = direction, .phase = DragPhase::Ended};
    Reset();
    inputDragged(end);
}

// Tells the listeners how the finger has moved in this frame, unless it hasn't moved far enough yet to start a drag.
void DragDetector::StartOrContinueDrag(const Touch& touch) {
    const bool isResting = touch.phase == TouchPhase::Stationary;
    const DragEventArgs movement = isResting ? DragEventArgs{.direction = direction} : Move(touch.delta);
    if (dragging) inputDragged(movement);
}

// Called when the finger has moved on the screen by this number of pixels. When it has moved far enough, a drag starts, which is
// horizontal or vertical until it ends. Describes the movement for the listeners. The result is empty if no drag has started yet.
DragEventArgs DragDetector::Move(Vector2 pixels) {
    const Vector2 movement = pixels / Engine::Canvas::GetScaleFactor();
    totalMovement += movement;
    const bool wasDragging = direction != DragDirection::None;
    if (!wasDragging) direction = FindDirection(totalMovement, movement);
    if (direction == DragDirection::None) return {};
    const bool isHorizontal = direction == DragDirection::Horizontal;
    if (!wasDragging) {
        isDraggingHorizontal = isHorizontal;   // stops all lists from scrolling
        dragging.emplace();                    // blocks all buttons
    }
    return {.amount = isHorizontal ? movement.x : movement.y,
            .direction = direction,
            .phase = wasDragging ? DragPhase::Ongoing : DragPhase::Started};
}

// While the player moves a finger on the screen, this function is called in each frame until the movement counts as a drag. Returns
// the direction of the drag, or `None` if it hasn't started yet. `totalMovement` begins when the finger touches the screen.
// `latestMovement` is only the part in this frame.
DragDirection DragDetector::FindDirection(Vector2 totalMovement, Vector2 latestMovement) {
    // If the button is in a list that has begun to scroll, the list has already released it.
    const bool isPressingButton = static_cast<bool>(Engine::Input::GetPressed());
    const float squaredMinDistance = isPressingButton ? squaredStartDistanceOnButton : squaredStartDistance;
    const bool isFarEnough = glm::dot(totalMovement, totalMovement) > squaredMinDistance;
    if (!isFarEnough) return DragDirection::None;
    // If the finger rests in this frame, or moves exactly to the upper right or lower left, the next frame decides.
    const bool isUndecided = Engine::IsNearly(latestMovement.x, latestMovement.y);
    if (isUndecided) return DragDirection::None;
    const bool isHorizontal = std::abs(latestMovement.x) > std::abs(latestMovement.y);
    return isHorizontal ? DragDirection::Horizontal : DragDirection::Vertical;
}

void DragDetector::Reset() {
    dragging.reset();               // unblocks the buttons
    isDraggingHorizontal = false;   // lists can scroll again
    direction = DragDirection::None;
    totalMovement = {0, 0};
}

}  // namespace Corvex::Zuzivaz
