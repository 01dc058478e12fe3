#include "game/tournaments/views/WorldUiTournamentIcon.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/content/TournamentAssets.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/LeaderboardBehaviour.h"

namespace Corvex {

REGISTER_COMPONENT(WorldUiTournamentIcon)

namespace {

// Returns a running tournament in which the player can take part, or null. Any will do if there are two: the Lantern Festival has a
// tournament of its own, for players who have completed all cities.
const TournamentHandler* FindRunningTournament() {
    const TournamentHandler* running = nullptr;
    for (const TournamentHandler* each : DataFramework::Get<LeaderboardBehaviour>()->GetTournaments()) {
        const bool isAtFestival = each->GetTournamentType() == TournamentTypes::UserEOC;
        const bool isForPlayer = !isAtFestival || GetPlayer().GetProgress().GetEOCWorld().GetUnlocked();
        if (each->IsRunning() && isForPlayer) running = each;
    }
    return running;
}

}  // namespace

void WorldUiTournamentIcon::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, iconRenderer, outlineRenderer, glowRenderer); }

void WorldUiTournamentIcon::OnStart() {
    TournamentHandler::stateChanged.Add(*this, [this](auto&) { Show(); });
    Show();
}

void WorldUiTournamentIcon::SetSelected(bool selected) {
    isSelected = selected;
    Show();
}

// Shows the icon of the running tournament, with an outline or, while the player has selected it, with a glow. Hides the icon if
// there is no tournament for the player.
void WorldUiTournamentIcon::Show() {
    const TournamentHandler* running = FindRunningTournament();
    if (running) {
        const auto look = TournamentIcons::GetIconSet(running->GetTournamentType());
        if (look.icon) iconRenderer->SetSprite(look.icon);
        if (look.outline) outlineRenderer->SetSprite(look.outline);
        if (look.glow) glowRenderer->SetSprite(look.glow);
    }
    iconRenderer->SetEnabled(running);
    outlineRenderer->SetEnabled(running && !isSelected);
    glowRenderer->SetEnabled(running && isSelected);
}

}  // namespace Corvex
