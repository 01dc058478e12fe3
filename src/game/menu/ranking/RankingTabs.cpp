#include "game/menu/ranking/RankingTabs.h"

#include "engine/scene/ComponentTypes.h"
#include "game/config/GameConfigBehaviour.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(RankingTabToggle)
REGISTER_COMPONENT(RankingTabsGroup)

// Called when the player opens the rankings: of all players, of all clubs, and of their friends. The first two belong to the clubs,
// which the configuration can disable. Then only the ranking of their friends is left.
void RankingTabsGroup::ShowDefaultTab() {
    const bool hasClubs = GetConfiguration().ui.club.enabled;
    for (const auto& tab : tabs) {
        if (tab->GetType() != RankingTabType::Friends) tab->GetToggle()->GetObject().SetActive(hasClubs);
    }
    Choose(hasClubs ? RankingTabType::TopPlayers : RankingTabType::Friends);
}

}  // namespace Corvex::Zuzivaz
