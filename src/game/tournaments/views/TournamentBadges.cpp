#include "game/tournaments/views/TournamentBadges.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupManager.h"
#include "game/widgets/sorting/SortingOrders.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;

REGISTER_COMPONENT(TournamentBadges)

void TournamentBadges::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, topBadge, sortedBadges, shineGo, animator, canvasLayerAccessors);
    fields.AddMethod("AnimationEnded", &TournamentBadges::AnimationEnded);
}

void TournamentBadges::SetBaseSortingLayer(int order) {
    for (const auto& accessor : canvasLayerAccessors) accessor->baseOrderLayer = order;
}

void TournamentBadges::SaveSprites() {
    if (!sortedSprites.empty()) return;
    for (const Badge& badge : sortedBadges) sortedSprites.push_back(badge->GetSprite());
}

// Shows the badges of all leagues, with the player's league in front. If they come from another league, `animateFromLeague`, shows
// how the new badge replaces the old one.
void TournamentBadges::Init(int newLeague, bool shine, int animateFromLeague, int baseSortingLayer) {
    const int count = static_cast<int>(sortedBadges.size());
    Assert::IsTrue(newLeague < count, "league < sortedBadges.Length");
    Assert::IsTrue(newLeague >= 0, "league >= 0");
    if (newLeague < 0 || newLeague >= count) return;
    league = newLeague;
    oldLeague = animateFromLeague < count ? animateFromLeague : -1;   // -1 if there is no change to animate
    shines = shine;
    SetBaseSortingLayer(baseSortingLayer);
    Show();
}

// In tournaments, players compete in leagues, such as "Silver" and "Gold". Shows the badges of all leagues in a row, with the
// player's league in front. After a tournament, the player may have come to another league. Then the old one is in front at first,
// and an animation replaces it with the new one.
void TournamentBadges::Show() {
    const bool isReady = league >= 0;   // true after Init()
    if (!isReady || !GetObject().IsActive()) return;
    SaveSprites();   // remembers the picture of each league, before the badges exchange their pictures
    animation.Stop();
    animator->Rewind();
    const int previousLeague = std::exchange(oldLeague, -1);   // each change is animated only once
    const bool isChanging = previousLeague >= 0 && previousLeague != league;
    shineGo->SetActive(shines && !isChanging);
    if (!isChanging) return PutOnTop(league);

    animation = StartRoutine(Animate(PrepareChange(previousLeague)));
}

// Prepares the animation that shows how the player comes to another league. The badge in front then changes places with another
// badge. So the row is already in its final order, except that these two show each other's league. Returns the animator's state.
std::string TournamentBadges::PrepareChange(int previousLeague) {
    PutOnTop(league);
    const Engine::SpriteRef& oldSprite = sortedSprites[previousLeague];
    const auto badge = std::ranges::find_if(sortedBadges, [&](const Badge& other) { return other->GetSprite() == oldSprite; });
    (*badge)->SetSprite(sortedSprites[league]);
    topBadge->SetSprite(oldSprite);
    return fmt::format("ExchangeWithBadge{}", badge - sortedBadges.begin() + 1);
}

// Shows the badge of one league in front. The badges behind it show all other leagues, from the lowest to the highest.
void TournamentBadges::PutOnTop(int topLeague) {
    topBadge->SetSprite(sortedSprites[topLeague]);
    int otherLeague = 0;
    for (const Badge& badge : sortedBadges) {
        if (badge == topBadge) continue;
        if (otherLeague == topLeague) ++otherLeague;
        badge->SetSprite(sortedSprites[otherLeague]);
        ++otherLeague;
    }
}

Engine::Routine TournamentBadges::Animate(std::string state) {
    co_await Engine::While{[] { return Popup::PopupManager::IsAnimating(); }};
    co_await Engine::Seconds{0.4};
    animator->Play(state);
}

void TournamentBadges::AnimationEnded() { shineGo->SetActive(true); }

}  // namespace Corvex::Zuzivaz
