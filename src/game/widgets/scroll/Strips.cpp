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

float MoveTowards(float from, float to, float atMost) { return from + std::clamp(to - from, -atMost, atMost); }

}  // namespace

void AutoScroll::Describe(Engine::Fields& fields) {
    AUTHORED(fields, scrollRect, content, layoutGroup, idleTimeBeforeScroll, scrollSpeed);
}

void AutoScroll::OnEnable() {
    if (!FTUEManager::GetInstance()->HasPlayedFTUE("HintFTUE") || content->GetChildCount() < 2) return;
    isPointerDown = false;
    StartRoutine(Turn());
}

void AutoScroll::OnDisable() { scrollRect->content->SetAnchoredPosition({0, 0}); }

void AutoScroll::OnPotentialDrag(const Engine::PointerEvent&) { isPointerDown = true; }

Engine::Routine AutoScroll::Turn() {
    const Engine::Handle<Engine::Transform> strip = scrollRect->content;
    while (true) {
        co_await Engine::Seconds{idleTimeBeforeScroll};
        const float target = GetNextTarget();
        while (!isPointerDown && strip->GetAnchoredPosition().x != target) {
            const Vector2 place = strip->GetAnchoredPosition();
            strip->SetAnchoredPosition(
                {MoveTowards(place.x, target, scrollSpeed * static_cast<float>(Clock::GetDelta())), place.y});
            co_await Engine::NextFrame{};
        }
        if (isPointerDown) co_return;
    }
}

// Returns to the start after the last item. Items may have been removed since the last call.
float AutoScroll::GetNextTarget() {
    if (++currentItemIndex >= content->GetChildCount()) currentItemIndex = 0;
    if (currentItemIndex == 0) return 0;
    return -static_cast<float>(currentItemIndex) * (content->GetChild(currentItemIndex).GetSize().x + layoutGroup->spacing);
}

void HorizontalSnapScroll::Describe(Engine::Fields& fields) {
    AUTHORED(fields, scrollRect, content, scrollItem, layoutGroup, touchArea, snapForce);
}

void HorizontalSnapScroll::OnUpdate() {
    constexpr float slow = 200;
    Engine::Vector3 place = content->GetLocalPosition();
    const float speed = glm::length(scrollRect->velocity);
    const bool isPushed = speed == 0 && place.x != lastPlace;   // moved by AutoScroll or a mouse wheel, which don't set `velocity`
    const float pitch = scrollItem->GetSize().x + layoutGroup->spacing;
    const float target = std::nearbyint(place.x / pitch) * pitch;
    if (scrollRect->IsDragging() || speed > slow || isPushed || place.x == target) {
        snapSpeed = 0;
    } else {
        scrollRect->StopMovement();
        snapSpeed += snapForce * static_cast<float>(Clock::GetDelta());
        place.x = MoveTowards(place.x, target, snapSpeed);
        content->SetLocalPosition(place);
    }
    lastPlace = place.x;
    touchArea->SetActive(place.x != target);
}

namespace Zuzivaz {

REGISTER_COMPONENT(ItemScroller)

void ItemScroller::Describe(Engine::Fields& fields) {
    AUTHORED(fields, speed, extendedMargin, minActiveChildrenForScroll, scrollDelay);
}

void ItemScroller::OnEnable() { StartRoutine(BeginLater()); }

Engine::Routine ItemScroller::BeginLater() {
    co_await Engine::Seconds{scrollDelay};
    shouldScroll = true;
}

void ItemScroller::OnUpdate() {
    if (!shouldScroll) return;
    const auto& children = GetObject().GetChildren();
    if (std::ranges::count_if(children, [](const auto& child) { return child->IsActive(); }) < minActiveChildrenForScroll) return;
    const float left = GetTransform().GetOffsetMin().x - extendedMargin, right = GetTransform().GetOffsetMax().x + extendedMargin;
    for (const auto& child : children) {
        Engine::Vector3 place = child->GetTransform().GetLocalPosition();
        if (place.x < left) {
            place = {right, place.y, 0};
        } else {
            place.x -= speed * static_cast<float>(Clock::GetDelta());
        }
        child->GetTransform().SetLocalPosition(place);
    }
}

}  // namespace Zuzivaz
}  // namespace Corvex
