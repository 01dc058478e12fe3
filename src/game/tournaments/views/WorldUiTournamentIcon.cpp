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

void WorldUiTournamentIcon::Describe(Engine::Fields& fields) { AUTHORED(fields, iconRenderer, outlineRenderer, glowRenderer); }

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
    const TournamentHandler* running = nullptr;
    for (const TournamentHandler* each : DataFramework::Get<LeaderboardBehaviour>()->GetTournaments()) {
        const bool isForPlayer =
            each->GetTournamentType() != TournamentTypes::UserEOC || GetPlayer().GetProgress().GetEOCWorld().GetUnlocked();
        if (each->IsRunning() && isForPlayer) running = each;
    }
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
