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

void ScrollHelpPageDropArea::Describe(Engine::Fields& fields) {
    AUTHORED(fields, pagesTrans, indicatorMinSize, indicators, useScaledIndicator, nextPageSound, lastPageSound);
}

Vector2 ScrollHelpPageDropArea::GetPageSize() const { return Vector2(GetTransform().GetLocalPosition()) * 2.0f; }

int ScrollHelpPageDropArea::GetNearestPage(float distance) const {
    const float width = GetPageSize().x;
    return width > 0 ? static_cast<int>(std::nearbyint(distance / width)) : 0;
}

// --- Movement

void ScrollHelpPageDropArea::MovePageTo(int pageIndex, bool immediately) {
    currentPage = pageIndex;
    endTargetPostion = {-GetPageSize().x * static_cast<float>(pageIndex), 0};
    if (immediately) {
        endTimer = -1;
        pagesTrans->SetAnchoredPosition(endTargetPostion);
        UpdateIndicators();
    } else {
        endTimer = 0;
        endStartPostion = pagesTrans->GetAnchoredPosition();
    }
}

void ScrollHelpPageDropArea::SetCurrentPage(int page) {
    MovePageTo(std::clamp(page, 0, std::max(GetNearestPage(dragRangeMaxX - dragRangeMinX), 0)), false);
}

void ScrollHelpPageDropArea::OnUpdate() {
    if (endTimer < 0) return;
    endTimer += static_cast<float>(Engine::Clock::GetDelta());
    const float share = endTimer / EndMoveTime;
    if (share > 1) {
        pagesTrans->SetAnchoredPosition(endTargetPostion);
        endTimer = -1;
    } else {
        pagesTrans->SetAnchoredPosition(glm::mix(endStartPostion, endTargetPostion, share));
    }
    UpdateIndicators();
}

// --- Dragging

void ScrollHelpPageDropArea::OnBeginDrag(const Engine::PointerEvent& event) {
    endTimer = -1;
    fingerX = GetTransform().InverseTransformPoint(event.worldPosition).x;
}

void ScrollHelpPageDropArea::OnDrag(const Engine::PointerEvent& event) {
    const float before = std::exchange(fingerX, GetTransform().InverseTransformPoint(event.worldPosition).x);
    const float x = std::clamp(GetX() + fingerX - before, dragRangeMinX - OutOfRangePixel, dragRangeMaxX + OutOfRangePixel);
    pagesTrans->SetAnchoredPosition({x, pagesTrans->GetAnchoredPosition().y});
    UpdateIndicators();
}

void ScrollHelpPageDropArea::OnEndDrag(const Engine::PointerEvent&) {
    SetCurrentPage(GetNearestPage(-GetX()));
    UpdateIndicators();
}

void ScrollHelpPageDropArea::OnScroll(const Engine::PointerEvent& event) {
    const float notches = event.scroll.x - event.scroll.y;
    if (endTimer < 0 && notches != 0) SetCurrentPage(currentPage + (notches > 0 ? 1 : -1));
}

// --- Indicators

void ScrollHelpPageDropArea::UpdateIndicators() {
    if (useScaledIndicator) return ScaleIndicators();
    const int page = GetNearestPage(dragRangeMaxX - GetX());
    for (int i = 0; i < static_cast<int>(indicators.size()); ++i) {
        i == page ? indicators[i]->ShowActive() : indicators[i]->ShowDisactive();
    }
    if (page == lastPage) return;
    AudioController::GetInstance().PlayButtonSound(lastPage < page ? nextPageSound : lastPageSound);
    lastPage = page;
}

void ScrollHelpPageDropArea::ScaleIndicators() const {
    const float range = dragRangeMaxX - dragRangeMinX, last = static_cast<float>(indicators.size()) - 1;
    const float page = range > 0 ? (dragRangeMaxX - GetX()) / range * last : 0;
    for (int i = 0; i < static_cast<int>(indicators.size()); ++i) {
        const float distance = std::min(std::abs(static_cast<float>(i) - page), 1.0f);
        const float scale = indicatorMinSize + (1 - distance) * (1 - indicatorMinSize);
        indicators[i]->GetRectTransform().SetLocalScale({scale, scale, 1});
    }
}

}  // namespace Corvex::Zuzivaz
