#pragma once

#include <vector>

#include "engine/input/Input.h"
#include "game/widgets/help/ScrollHelpPageIndicator.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

// The area where the player swipes help pages, or turns them with the mouse wheel. The pages follow the finger, and then move to
// the nearest page. Indicators show which page is visible.
//
// The area must be in the middle of its parent, because its position determines the size of the pages.
class ScrollHelpPageDropArea : public Engine::Component, public Engine::IBeginDragHandler, public Engine::IEndDragHandler,
                               public Engine::IDragHandler, public Engine::IScrollHandler {
public:
    void MovePageTo(int pageIndex, bool immediately);
    void MoveToNextPage() { SetCurrentPage(currentPage + 1); }
    void MoveToPreviousPage() { SetCurrentPage(currentPage - 1); }
    int GetCurrentPage() const { return currentPage; }
    void SetCurrentPage(int page);                       // uses the nearest valid page

    Engine::Vector2 GetPageSize() const;
    float GetDragRangeMinX() const { return dragRangeMinX; }   // position of `pagesTrans` for the last page
    float GetDragRangeMaxX() const { return dragRangeMaxX; }   // position of `pagesTrans` for the first page
    void SetDragRangeMinX(float x) { dragRangeMinX = x; }
    void SetDragRangeMaxX(float x) { dragRangeMaxX = x; }

    void OnBeginDrag(const Engine::PointerEvent& event) override;
    void OnEndDrag(const Engine::PointerEvent& event) override;
    void OnDrag(const Engine::PointerEvent& event) override;
    void OnScroll(const Engine::PointerEvent& event) override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnUpdate() override;

private:
    float GetX() const { return pagesTrans->GetAnchoredPosition().x; }
    int GetNearestPage(float distance) const;            // 0 before the size of the pages is known
    void UpdateIndicators();
    void ScaleIndicators() const;

    Engine::Handle<Engine::Transform> pagesTrans;        // parent of all pages
    float indicatorMinSize = 0.3f;
    std::vector<Engine::Handle<ScrollHelpPageIndicator>> indicators;
    bool useScaledIndicator = false;
    SoundEffectType nextPageSound{}, previousPageSound{};   // the second one is called lastPageSound in templates

    float dragRangeMinX = 0, dragRangeMaxX = 0;
    float fingerX = 0;
    // After a swipe, the pages move by themselves from moveStart to moveEnd.
    float moveSeconds = -1;                              // time since the pages started to move; -1 while they don't
    Engine::Vector2 moveStart = {0, 0}, moveEnd = {0, 0};
    int currentPage = 0;
    int pageOfLastSound = 0;                             // a sound is played each time another page becomes visible
};

}  // namespace Corvex::Zuzivaz
