#include "game/play/popups/OfferPages.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/offers/BaseOfferGroup.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(OfferPages)

void OfferPages::Describe(Engine::Fields& fields) { AUTHORED(fields, scrollRect, layoutGroup, dotsAnchor, viewDots); }

void OfferPages::OnCreate() { scrollRect->changed.Add(*this, [this](Engine::Vector2) { MarkPage(); }); }

// Offers hide themselves when their time has run out.
bool OfferPages::Page::IsOver() const { return !offer || !offer->GetObject().IsActiveSelf(); }

void OfferPages::Page::ReturnToOwner() const {
    if (offer && home) offer->GetTransform().SetParent(home.Get(), false);
}

// Shows each offer as a page, and starts at the first one. The offers belong to other popups, which are invisible at the moment.
void OfferPages::Show(const std::vector<Offer>& offers) {
    ReturnOffers();   // gives back the offers from the last time
    for (const Offer& offer : offers) {
        if (!offer || !offer->IsForSale()) continue;
        pages.push_back({offer, offer->GetTransform().GetParent()});
        offer->GetTransform().SetParent(&layoutGroup->GetTransform(), false);
    }
    scrollRect->StopMovement();
    scrollRect->content->SetAnchoredPosition({0, 0});
    ShowDots();
}

void OfferPages::ReturnOffers() {
    for (const Page& page : std::exchange(pages, {})) page.ReturnToOwner();
}

bool OfferPages::IsBuying() const {
    return std::ranges::any_of(pages, [](const Page& page) { return page.offer && page.offer->IsBuying(); });
}

// Removes the pages of offers that have ended since the last frame. Each offer was borrowed from another popup, and returns there.
void OfferPages::OnUpdate() {
    const auto endedPages = std::ranges::stable_partition(pages, [](const Page& page) { return !page.IsOver(); });
    if (endedPages.empty()) return;
    for (const Page& page : endedPages) page.ReturnToOwner();
    pages.erase(endedPages.begin(), endedPages.end());
    ShowDots();
}

// Shows one dot for each page, or hides everything if there are no pages left.
void OfferPages::ShowDots() {
    for (const auto& dot : dots) dot->GetObject().DestroyImmediately();
    dots.clear();
    GetObject().SetActive(!pages.empty());
    const std::size_t dotCount = pages.size() > 1 ? pages.size() : 0;   // a single page needs no dots
    for (std::size_t i = 0; i < dotCount; ++i) {
        dots.emplace_back(&Engine::SceneObject::Instantiate(viewDots, dotsAnchor.Get()));
    }
    MarkPage();
}

// Lights the dot of the current page. While the player swipes, the next page counts as current once it is almost
// completely visible.
void OfferPages::MarkPage() {
    if (dots.empty()) return;
    constexpr float maxHiddenWidth = 100;   // how much of the next page may still be invisible
    const float pageWidth = pages.front().offer->GetTransform().GetSize().x + layoutGroup->spacing;
    const float scrolledWidth = -scrollRect->content->GetAnchoredPosition().x;
    // The player can pull the first page further to the right. scrolledWidth is negative then.
    const int currentPage = std::max(0, static_cast<int>((scrolledWidth + maxHiddenWidth) / pageWidth));
    for (int i = 0; i < std::ssize(dots); ++i) {
        if (i == currentPage) dots[i]->SetActive();
        else dots[i]->SetInActive();
    }
}

}  // namespace Corvex::Zuzivaz
