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

constexpr float startDistance = 300;   // square units of the canvas

// The only finger, or the mouse, whatever else is down.
const Touch* FindTouch() {
    const auto& touches = Engine::Input::GetTouches();
    const bool isFollowed = touches.size() == 1 || std::ranges::any_of(touches, [](auto& each) { return each.id == 0; });
    return isFollowed ? &touches.front() : nullptr;
}

}  // namespace

std::map<Popup::UiBlocker, CommandLibrary::Holders> DragDetector::registeresBlockers;
bool DragDetector::isDraggingHorizontal = false;

CommandLibrary::Token DragDetector::SetActiveBlock(Popup::UiBlocker blocker) { return registeresBlockers[blocker].Hold(); }

bool DragDetector::GetPreventDragging() {
    return std::ranges::any_of(registeresBlockers, [](const auto& each) { return each.second.IsHeld(); });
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
    const bool wasDragging = dragging.has_value();
    DragEventArgs args;
    switch (touch.phase) {
        case TouchPhase::Began: dragDelta = {0, 0}; [[fallthrough]];
        case TouchPhase::Moved: Move(touch.delta, args); break;
        case TouchPhase::Stationary: args.direction = direction; break;
        case TouchPhase::Ended:
        case TouchPhase::Canceled:
            args = {.direction = direction, .phase = DragPhase::Ended};
            End();
            break;
    }
    if (wasDragging || dragging) inputDragged(args);
}

void DragDetector::Move(Vector2 pixels, DragEventArgs& args) {
    const Vector2 delta = pixels / Engine::Canvas::GetScaleFactor();
    dragDelta += delta;
    if (direction != DragDirection::None) {
        args.phase = DragPhase::Ongoing;
    } else if (glm::dot(dragDelta, dragDelta) > startDistance && !Engine::IsNearly(delta.x, delta.y)) {
        args.phase = DragPhase::Started;
        direction = std::abs(delta.x) > std::abs(delta.y) ? DragDirection::Horizontal : DragDirection::Vertical;
        isDraggingHorizontal = direction == DragDirection::Horizontal;
        dragging.emplace();
    }
    args.direction = direction;
    if (args.phase != DragPhase::None) args.amount = direction == DragDirection::Horizontal ? delta.x : delta.y;
}

void DragDetector::End() {
    dragging.reset();
    isDraggingHorizontal = false;
    direction = DragDirection::None;
    dragDelta = {0, 0};
}

}  // namespace Corvex::Zuzivaz
