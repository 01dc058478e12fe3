#include "game/widgets/scroll/Strips.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {

using Engine::Clock;
using Engine::Vector2;

REGISTER_COMPONENT(AutoScroll)
REGISTER_COMPONENT(HorizontalSnapScroll)

namespace {

float MoveTowards(float from, float to, float maxDistance) { return from + std::clamp(to - from, -maxDistance, maxDistance); }

}  // namespace

void AutoScroll::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, scrollRect, content, layoutGroup, idleTimeBeforeScroll, scrollSpeed);
}

// The strip doesn't move before the player has completed the tutorial about hints, because that would distract new players.
void AutoScroll::OnEnable() {
    if (!FTUEManager::GetInstance()->HasPlayedFTUE("HintFTUE") || content->GetChildCount() < 2) return;
    wasTouched = false;
    StartRoutine(ScrollFromItemToItem());
}

void AutoScroll::OnDisable() { scrollRect->content->SetAnchoredPosition({0, 0}); }

void AutoScroll::OnPotentialDrag(const Engine::PointerEvent&) { wasTouched = true; }

// Shows one item of a strip after another, with a pause at each. Ends when the player touches the strip.
Engine::Routine AutoScroll::ScrollFromItemToItem() {
    const Engine::Handle<Engine::Transform> strip = scrollRect->content;
    while (true) {
        co_await Engine::Seconds{idleTimeBeforeScroll};
        const float targetX = GetNextTarget();
        // If items are removed meanwhile, the strip may be too short to reach the target.
        const auto hasTarget = [this] { return currentItemIndex < content->GetChildCount(); };
        while (!wasTouched && hasTarget() && strip->GetAnchoredPosition().x != targetX) {
            const Vector2 position = strip->GetAnchoredPosition();
            const float maxDistance = scrollSpeed * static_cast<float>(Clock::GetDelta());
            strip->SetAnchoredPosition({MoveTowards(position.x, targetX, maxDistance), position.y});
            co_await Engine::NextFrame{};
        }
        if (wasTouched) co_return;
    }
}

// Returns to the start after the last item. Items may have been removed since the last call.
float AutoScroll::GetNextTarget() {
    if (++currentItemIndex >= content->GetChildCount()) currentItemIndex = 0;
    if (currentItemIndex == 0) return 0;
    return -static_cast<float>(currentItemIndex) * (content->GetChild(currentItemIndex).GetSize().x + layoutGroup->spacing);
}

void HorizontalSnapScroll::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, scrollRect, content, scrollItem, layoutGroup, touchArea, snapForce);
}

// The player can scroll a strip with several items. When they let go of it, it slows down, and then moves to the nearest item, so
// that it never stops between two items. Called in each frame.
void HorizontalSnapScroll::OnUpdate() {
    constexpr float maxSpeedToSnap = 200;
    Engine::Vector3 position = content->GetLocalPosition();
    const float itemDistance = scrollItem->GetSize().x + layoutGroup->spacing;
    const float nearestItemX = std::nearbyint(position.x / itemDistance) * itemDistance;
    const float speed = glm::length(scrollRect->velocity);
    const bool isPushed = speed == 0 && position.x != lastX;   // moved by AutoScroll or a mouse wheel, which don't set `velocity`
    const bool isStillScrolling = scrollRect->IsDragging() || speed > maxSpeedToSnap || isPushed;
    const bool mustMoveToItem = !isStillScrolling && position.x != nearestItemX;
    if (mustMoveToItem) {
        scrollRect->StopMovement();
        stepPerFrame += snapForce * static_cast<float>(Clock::GetDelta());   // the strip gets faster until it reaches the item
        position.x = MoveTowards(position.x, nearestItemX, stepPerFrame);
        content->SetLocalPosition(position);
    } else {
        stepPerFrame = 0;
    }
    lastX = position.x;
    touchArea->SetActive(position.x != nearestItemX);   // while the strip moves, taps must not reach its buttons
}

namespace Zuzivaz {

REGISTER_COMPONENT(ItemScroller)

void ItemScroller::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, speed, extendedMargin, minActiveChildrenForScroll, scrollDelay);
}

void ItemScroller::OnEnable() { StartRoutine(BeginLater()); }

Engine::Routine ItemScroller::BeginLater() {
    co_await Engine::Seconds{scrollDelay};
    shouldScroll = true;
}

// Moves all items to the left. Each item that has left the strip there, and is `extendedMargin` away from it, comes back at the
// same distance on the right.
void ItemScroller::OnUpdate() {
    if (!shouldScroll) return;
    const auto& children = GetObject().GetChildren();
    const auto activeCount = std::ranges::count_if(children, [](const auto& child) { return child->IsActive(); });
    if (activeCount < minActiveChildrenForScroll) return;
    const float leftEnd = GetTransform().GetOffsetMin().x - extendedMargin;
    const float rightEnd = GetTransform().GetOffsetMax().x + extendedMargin;
    for (const auto& child : children) {
        Engine::Vector3 position = child->GetTransform().GetLocalPosition();
        if (position.x < leftEnd) {
            position = {rightEnd, position.y, 0};
        } else {
            position.x -= speed * static_cast<float>(Clock::GetDelta());
        }
        child->GetTransform().SetLocalPosition(position);
    }
}

}  // namespace Zuzivaz
}  // namespace Corvex
