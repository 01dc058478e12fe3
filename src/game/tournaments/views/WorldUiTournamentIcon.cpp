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
    TournamentHandler::stateChanged.Add(this, &WorldUiTournamentIcon::OnTournamentChanged);
    for (TournamentHandler* tournament : DataFramework::Get<LeaderboardBehaviour>()->GetTournaments()) {
        OnTournamentChanged(*tournament);
    }
}

void WorldUiTournamentIcon::OnTournamentChanged(TournamentHandler& tournament) {
    const bool isForPlayer =
        tournament.GetTournamentType() != TournamentTypes::UserEOC || GetPlayer().GetProgress().GetEOCWorld().GetUnlocked();
    if (!tournament.IsRunning() || !isForPlayer) return;
    tournamentType = tournament.GetTournamentType();
    Show();
}

void WorldUiTournamentIcon::SetSelected(bool selected) {
    isSelected = selected;
    Show();
}

void WorldUiTournamentIcon::Show() {
    if (!tournamentType) return;
    const auto look = TournamentIcons::GetIconSet(*tournamentType);
    if (look.icon) iconRenderer->SetSprite(look.icon);
    if (look.outline) outlineRenderer->SetSprite(look.outline);
    if (look.glow) glowRenderer->SetSprite(look.glow);
    iconRenderer->SetEnabled(true);
    outlineRenderer->SetEnabled(!isSelected);
    glowRenderer->SetEnabled(isSelected);
}

}  // namespace Corvex
