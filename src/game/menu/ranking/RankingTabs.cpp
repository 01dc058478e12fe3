#include "game/menu/ranking/RankingTabs.h"

#include "engine/scene/ComponentTypes.h"
#include "game/config/GameConfigBehaviour.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(RankingTabToggle)
REGISTER_COMPONENT(RankingTabsGroup)

// Called when the player opens the rankings. If the configuration disables clubs, the ranking of all players is hidden, too, and
// only that of their friends is left.
void RankingTabsGroup::ShowDefaultTab() {
    const bool hasClubs = GetConfiguration().ui.club.enabled;
    for (const auto& tab : tabs) {
        if (tab->GetType() != RankingTabType::Friends) tab->GetToggle()->GetObject().SetActive(hasClubs);
    }
    Choose(hasClubs ? RankingTabType::TopPlayers : RankingTabType::Friends);
}

}  // namespace Corvex::Zuzivaz
