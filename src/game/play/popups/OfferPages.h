#pragma once

#include <vector>

#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "game/widgets/scroll/ScrollViewDots.h"

namespace Corvex::Offers {
class BaseOfferGroup;
}

namespace Corvex::Zuzivaz {

// Offers that help to continue a lost level. The player swipes from one offer to the next, and dots show the current page.
// The offers are borrowed from invisible popups. ReturnOffers() gives them back.
class OfferPages : public Engine::Component {
public:
    using Offer = Engine::Handle<Offers::BaseOfferGroup>;

    void Show(const std::vector<Offer>& offers);   // skips offers that aren't for sale
    void ReturnOffers();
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
        void ReturnToOwner() const;
    };
    void ShowDots();
    void MarkPage();

    Engine::Handle<Engine::ScrollView> scrollRect;
    Engine::Handle<Engine::HorizontalLayout> layoutGroup;
    Engine::Handle<Engine::Transform> dotsAnchor;
    Engine::Handle<UI::ScrollViewDots> viewDots;   // template of a dot
    std::vector<Page> pages;
    std::vector<Engine::Handle<UI::ScrollViewDots>> dots;
};

}  // namespace Corvex::Zuzivaz
