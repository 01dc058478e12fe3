#pragma once

#include "engine/ui/ScrollView.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex::UI {

// A list on a page of the menu. Doesn't scroll while the player swipes to another page.
class ScrollViewExtended : public Engine::ScrollView {
public:
    void OnPotentialDrag(const Engine::PointerEvent& event) override {
        if (!Zuzivaz::DragDetector::HasHorizontalDrag()) ScrollView::OnPotentialDrag(event);
    }

    // The view's share of the spare width in a layout; -1 if it takes none.
    float GetFlexibleWidth() const;
    void SetFlexibleWidth(float width);

protected:
    bool CanScroll() const override { return ScrollView::CanScroll() && !Zuzivaz::DragDetector::HasHorizontalDrag(); }
};

}  // namespace Corvex::UI
