#include "game/widgets/help/ScrollHelpPageDropArea.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"

namespace Corvex::Zuzivaz {

using Engine::Vector2;

REGISTER_COMPONENT(ScrollHelpPageDropArea)

namespace {

constexpr float moveDuration = 0.2f;   // in seconds
constexpr float maxOverscroll = 20;    // the player can drag the pages this far beyond the first and the last page

}  // namespace

void ScrollHelpPageDropArea::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, pagesTrans, indicatorMinSize, indicators, useScaledIndicator, nextPageSound);
    fields("lastPageSound", previousPageSound);
}

Vector2 ScrollHelpPageDropArea::GetPageSize() const { return Vector2(GetTransform().GetLocalPosition()) * 2.0f; }

int ScrollHelpPageDropArea::GetNearestPage(float distance) const {
    const float width = GetPageSize().x;
    return width > 0 ? static_cast<int>(std::nearbyint(distance / width)) : 0;
}

// --- Movement

// Shows a page. Unless it has to appear immediately, OnUpdate() moves the pages there.
void ScrollHelpPageDropArea::MovePageTo(int pageIndex, bool immediately) {
    currentPage = pageIndex;
    moveEnd = {-GetPageSize().x * static_cast<float>(pageIndex), 0};
    if (immediately) {
        moveSeconds = -1;   // stops an earlier movement
        pagesTrans->SetAnchoredPosition(moveEnd);
        UpdateIndicators();
    } else {
        moveSeconds = 0;
        moveStart = pagesTrans->GetAnchoredPosition();
    }
}

void ScrollHelpPageDropArea::SetCurrentPage(int page) {
    const int lastPage = std::max(GetNearestPage(dragRangeMaxX - dragRangeMinX), 0);
    MovePageTo(std::clamp(page, 0, lastPage), /*immediately=*/false);
}

// Moves the pages to the current page after the player has swiped.
void ScrollHelpPageDropArea::OnUpdate() {
    const bool isMoving = moveSeconds >= 0;
    if (!isMoving) return;
    moveSeconds += static_cast<float>(Engine::Clock::GetDelta());
    const float progress = moveSeconds / moveDuration;
    if (progress > 1) {
        pagesTrans->SetAnchoredPosition(moveEnd);
        moveSeconds = -1;
    } else {
        pagesTrans->SetAnchoredPosition(glm::mix(moveStart, moveEnd, progress));
    }
    UpdateIndicators();
}

// --- Dragging

void ScrollHelpPageDropArea::OnBeginDrag(const Engine::PointerEvent& event) {
    moveSeconds = -1;   // the pages now follow the finger
    fingerX = GetTransform().InverseTransformPoint(event.worldPosition).x;
}

// The pages follow the player's finger.
void ScrollHelpPageDropArea::OnDrag(const Engine::PointerEvent& event) {
    const float previousFingerX = fingerX;
    fingerX = GetTransform().InverseTransformPoint(event.worldPosition).x;
    const float pagesX = GetX() + fingerX - previousFingerX;
    const float allowedX = std::clamp(pagesX, dragRangeMinX - maxOverscroll, dragRangeMaxX + maxOverscroll);
    pagesTrans->SetAnchoredPosition({allowedX, pagesTrans->GetAnchoredPosition().y});
    UpdateIndicators();
}

void ScrollHelpPageDropArea::OnEndDrag(const Engine::PointerEvent&) {
    SetCurrentPage(GetNearestPage(-GetX()));
    UpdateIndicators();
}

void ScrollHelpPageDropArea::OnScroll(const Engine::PointerEvent& event) {
    const float notches = event.scroll.x - event.scroll.y;
    const bool isMoving = moveSeconds >= 0;
    if (!isMoving && notches != 0) SetCurrentPage(currentPage + (notches > 0 ? 1 : -1));
}

// --- Indicators

// Highlights the dot of the visible page in the row of dots below the pages. If the player has reached another page, also plays a
// sound.
void ScrollHelpPageDropArea::UpdateIndicators() {
    if (useScaledIndicator) return ScaleIndicators();   // these dots change their size instead, without a sound
    const int visiblePage = GetNearestPage(dragRangeMaxX - GetX());
    for (int i = 0; i < static_cast<int>(indicators.size()); ++i) {
        if (i == visiblePage) {
            indicators[i]->ShowActive();
        } else {
            indicators[i]->ShowDisactive();
        }
    }
    if (visiblePage == pageOfLastSound) return;
    const bool isFurther = visiblePage > pageOfLastSound;
    AudioController::GetInstance().PlayButtonSound(isFurther ? nextPageSound : previousPageSound);
    pageOfLastSound = visiblePage;
}

// The dot of the visible page is the largest. While the pages move, one dot shrinks and the next one grows.
void ScrollHelpPageDropArea::ScaleIndicators() const {
    const float range = dragRangeMaxX - dragRangeMinX;
    const float lastIndex = static_cast<float>(indicators.size()) - 1;
    const float visibleIndex = range > 0 ? (dragRangeMaxX - GetX()) / range * lastIndex : 0;   // a fraction between two pages
    for (int i = 0; i < static_cast<int>(indicators.size()); ++i) {
        const float distance = std::min(std::abs(static_cast<float>(i) - visibleIndex), 1.0f);
        const float scale = indicatorMinSize + (1 - distance) * (1 - indicatorMinSize);
        indicators[i]->GetRectTransform().SetLocalScale({scale, scale, 1});
    }
}

}  // namespace Corvex::Zuzivaz
