#pragma once

#include <vector>

#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "game/widgets/scroll/ScrollViewDots.h"

namespace Corvex::Offers {
class BaseOfferGroup;
}

namespace Corvex::Zuzivaz {

// What saves a lost level, side by side to be swiped, with a dot for each. The offers are borrowed: they belong to popups out of
// view, and return to them.
class OfferPages : public Engine::Component {
public:
    using Offer = Engine::Handle<Offers::BaseOfferGroup>;

    void Show(const std::vector<Offer>& offers);   // those that are for sale
    void Return();
    bool IsBuying() const;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    struct Page {
        Offer offer;
        Engine::Handle<Engine::Transform> home;

        bool IsOver() const;
        void GiveBack() const;
    };
    void ShowDots();
    void MarkPage();

    Engine::Handle<Engine::ScrollView> scrollRect;
    Engine::Handle<Engine::HorizontalLayout> layoutGroup;
    Engine::Handle<Engine::Transform> dotsAnchor;
    Engine::Handle<UI::ScrollViewDots> viewDots;   // one of them
    std::vector<Page> pages;
    std::vector<Engine::Handle<UI::ScrollViewDots>> dots;
};

}  // namespace Corvex::Zuzivaz
