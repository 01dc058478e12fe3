#include "game/play/popups/OfferPages.h"

#include <algorithm>

#include "engine/input/Input.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/offers/BaseOfferGroup.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(OfferPages)

void OfferPages::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, scrollRect, layoutGroup, dotsAnchor, viewDots); }

void OfferPages::OnCreate() { scrollRect->changed.Add(*this, [this](Engine::Vector2) { MarkPage(); }); }

// Offers hide themselves when their time has run out. An offer is also over if its payment has arrived late, so that the player
// already has the goods.
bool OfferPages::Page::IsOver() const {
    const bool isShown = offer && offer->GetObject().IsActiveSelf();
    return !isShown || (!offer->IsForSale() && !offer->IsBuying());
}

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

// The player swipes through several offers, each on its own page. Removes the pages of offers that have ended since the last frame.
void OfferPages::OnUpdate() {
    if (Popup::PopupManager::IsClosing()) return;   // an offer that was just bought fades out together with the popup
    // Moves the ended pages to the end of the list, and returns them.
    const auto endedPages = std::ranges::stable_partition(pages, [](const Page& page) { return !page.IsOver(); });
    if (endedPages.empty()) return;
    for (const Page& page : endedPages) page.ReturnToOwner();   // each offer belongs to another popup, which has only lent it
    pages.erase(endedPages.begin(), endedPages.end());
    Engine::Input::CoverScreen();   // the next offer takes the place of the ended one, below the player's finger
    ShowDots();   // there is a dot for each page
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

// The player swipes through several offers, each on its own page. Below them is a row of dots, one for each page. Lights the dot of
// the page that the player sees.
void OfferPages::MarkPage() {
    if (dots.empty()) return;   // a single page has no dot
    const float pageWidth = pages.front().offer->GetTransform().GetSize().x + layoutGroup->spacing;
    const float scrolledWidth = -scrollRect->content->GetAnchoredPosition().x;
    // While the player swipes, the next page already counts when it is almost completely visible.
    constexpr float maxHiddenWidth = 100;
    const int visiblePage = static_cast<int>((scrolledWidth + maxHiddenWidth) / pageWidth);
    const int currentPage = std::max(0, visiblePage);   // negative if the player pulls the first page further to the right
    for (int i = 0; i < std::ssize(dots); ++i) {
        if (i == currentPage) dots[i]->SetActive();
        else dots[i]->SetInActive();
    }
}

}  // namespace Corvex::Zuzivaz
