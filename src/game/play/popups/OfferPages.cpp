#include "game/play/popups/OfferPages.h"

#include <algorithm>
#include <cstdlib>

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

void OfferPages::Show(const std::vector<Offer>& offers) {
    Return();
    for (const Offer& offer : offers) {
        if (!offer || !offer->IsForSale()) continue;
        pages.push_back({offer, offer->GetTransform().GetParent()});
        offer->GetTransform().SetParent(&layoutGroup->GetTransform(), false);
    }
    scrollRect->StopMovement();
    scrollRect->content->SetAnchoredPosition({0, 0});
    ShowDots();
}

void OfferPages::Return() {
    for (const Page& page : std::exchange(pages, {})) page.ReturnToOwner();
}

bool OfferPages::IsBuying() const {
    return std::ranges::any_of(pages, [](const Page& page) { return page.offer && page.offer->IsBuying(); });
}

void OfferPages::OnUpdate() {
    const auto over = std::ranges::stable_partition(pages, [](const Page& page) { return !page.IsOver(); });
    if (over.empty()) return;
    for (const Page& page : over) page.ReturnToOwner();
    pages.erase(over.begin(), over.end());
    ShowDots();
}

void OfferPages::ShowDots() {
    for (const auto& dot : std::exchange(dots, {})) dot->GetObject().DestroyImmediately();
    GetObject().SetActive(!pages.empty());
    for (std::size_t i = 0; i < pages.size() && pages.size() > 1; ++i) {
        dots.emplace_back(&Engine::SceneObject::Instantiate(viewDots, dotsAnchor.Get()));
    }
    MarkPage();
}

// Lights the dot of the current page. While the player swipes, the next page counts as current once it is almost
// completely visible.
void OfferPages::MarkPage() {
    if (dots.empty()) return;
    constexpr float hidden = 100;
    const float pitch = pages.front().offer->GetTransform().GetSize().x + layoutGroup->spacing;
    const int page = std::abs(static_cast<int>((scrollRect->content->GetAnchoredPosition().x - hidden) / pitch));
    for (int i = 0; i < std::ssize(dots); ++i) i == page ? dots[i]->SetActive() : dots[i]->SetInActive();
}

}  // namespace Corvex::Zuzivaz
