#include "game/tournaments/views/TournamentBadges.h"

#include <algorithm>
#include <numeric>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupManager.h"
#include "game/widgets/sorting/SortingOrders.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;

REGISTER_COMPONENT(TournamentBadges)

void TournamentBadges::Describe(Engine::Fields& fields) {
    AUTHORED(fields, topBadge, relegationBadge, promotionBadge, sortedBadges, shineGo, animator, canvasLayerAccessors);
    fields.AddMethod("AnimationEnded", &TournamentBadges::AnimationEnded);
}

void TournamentBadges::SetBaseSortingLayer(int order) {
    for (const auto& accessor : canvasLayerAccessors) accessor->baseOrderLayer = order;
}

int TournamentBadges::FindPosition(const Badge& badge) const {
    return static_cast<int>(std::ranges::find(sortedBadges, badge) - sortedBadges.begin());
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

// Shows the badges of all leagues, with the player's league in front. After a promotion or a relegation, the old league is in front
// at first. An animation then replaces it with the new one.
void TournamentBadges::Show() {
    if (league < 0 || !GetObject().IsActive()) return;
    SaveSprites();
    animation.Stop();
    animator->Rewind();
    const int previousLeague = std::exchange(oldLeague, -1);   // each change is animated only once
    const bool isChanging = previousLeague >= 0 && previousLeague != league;
    shineGo->SetActive(shines && !isChanging);
    if (!isChanging) return PutOnTop(league);

    const bool isRelegated = league < previousLeague;
    PrepareChange(previousLeague, /*nextBadge=*/isRelegated ? relegationBadge : promotionBadge);
    animation = StartRoutine(Animate(isRelegated ? "relegate" : "promote"));
}

// Shows the old league on the front badge, and the new one on `nextBadge`, which the animation moves to the front. The badges that
// usually show these leagues get the replaced ones, so that each league is visible once.
void TournamentBadges::PrepareChange(int previousLeague, const Badge& nextBadge) {
    // Badge 0 usually shows league 0, and so on. Swapping two leagues keeps each of them on exactly one badge.
    std::vector<int> leagueOfBadge(sortedBadges.size());
    std::iota(leagueOfBadge.begin(), leagueOfBadge.end(), 0);
    const auto showOn = [&](const Badge& badge, int wantedLeague) {
        std::swap(leagueOfBadge[FindPosition(badge)], *std::ranges::find(leagueOfBadge, wantedLeague));
    };
    showOn(topBadge, previousLeague);
    showOn(nextBadge, league);
    for (std::size_t i = 0; i < sortedBadges.size(); ++i) sortedBadges[i]->SetSprite(sortedSprites[leagueOfBadge[i]]);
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

Engine::Routine TournamentBadges::Animate(const char* trigger) {
    co_await Engine::While{[] { return Popup::PopupManager::IsAnimating(); }};
    co_await Engine::Seconds{0.4};
    animator->SetTrigger(trigger);
}

void TournamentBadges::AnimationEnded() { shineGo->SetActive(true); }

}  // namespace Corvex::Zuzivaz
