#pragma once

#include <vector>

#include "engine/input/Input.h"
#include "game/widgets/help/ScrollHelpPageIndicator.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

// Where the help's pages are swiped, or turned by a mouse's wheel: they follow the finger, come to rest at the nearest one, and
// the indicators show which.
// It lies in the middle of its parent, which tells how large a page is.
class ScrollHelpPageDropArea : public Engine::Component, public Engine::IBeginDragHandler, public Engine::IEndDragHandler,
                               public Engine::IDragHandler, public Engine::IScrollHandler {
public:
    static constexpr float EndMoveTime = 0.2f;
    static constexpr float OutOfRangePixel = 20;

    void MovePageTo(int pageIndex, bool immediately);
    void MoveToNextPage() { SetCurrentPage(currentPage + 1); }
    void MoveToPreviousPage() { SetCurrentPage(currentPage - 1); }
    int GetCurrentPage() const { return currentPage; }
    void SetCurrentPage(int page);                       // the nearest that there is

    Engine::Vector2 GetPageSize() const;
    float GetDragRangeMinX() const { return dragRangeMinX; }   // where the last page is in view
    float GetDragRangeMaxX() const { return dragRangeMaxX; }   // and the first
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
    int GetNearestPage(float distance) const;            // 0 before there is a layout
    void UpdateIndicators();
    void ScaleIndicators() const;

    Engine::Handle<Engine::Transform> pagesTrans;        // holds them all
    float indicatorMinSize = 0.3f;
    std::vector<Engine::Handle<ScrollHelpPageIndicator>> indicators;
    bool useScaledIndicator = false;
    SoundEffectType nextPageSound{}, lastPageSound{};

    float dragRangeMinX = 0, dragRangeMaxX = 0;
    float fingerX = 0;
    float endTimer = -1;                                 // seconds into the way to a page; -1: at rest
    Engine::Vector2 endStartPostion = {0, 0}, endTargetPostion = {0, 0};
    int currentPage = 0, lastPage = 0;
};

}  // namespace Corvex::Zuzivaz
