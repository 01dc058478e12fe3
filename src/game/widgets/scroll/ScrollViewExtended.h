#pragma once

#include "engine/ui/ScrollView.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex::UI {

// A list on a page of the menu: it holds still while the pages are swiped.
class ScrollViewExtended : public Engine::ScrollView {
public:
    void OnPotentialDrag(const Engine::PointerEvent& event) override {
        if (!Zuzivaz::DragDetector::TakesFinger()) ScrollView::OnPotentialDrag(event);
    }

    // The view's share of the spare width in a layout; -1 if it takes none.
    float GetFlexibleWidth() const;
    void SetFlexibleWidth(float width);

protected:
    bool CanScroll() const override { return ScrollView::CanScroll() && !Zuzivaz::DragDetector::TakesFinger(); }
};

}  // namespace Corvex::UI
