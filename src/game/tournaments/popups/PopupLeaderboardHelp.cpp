#include "game/tournaments/popups/PopupLeaderboardHelp.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/views/LeaderboardPriceEntry.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupLeaderboardHelp)

void PopupLeaderboardHelp::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, tournamentHelpObjects, priceTemplate, prices);
}

void PopupLeaderboardHelp::OnCreate() {
    PopupBase::OnCreate();
    hidesPopupsBelow = true;
}

// Explains a tournament and its rewards. Without data, explains the running tournament, or the next or last one.
void PopupLeaderboardHelp::UpdatePopup(const PopupData& newData) {
    const auto data = newData.As<LeaderboardHelpPopupData>();
    const auto tournaments = DataFramework::Get<LeaderboardBehaviour>();
    const TournamentTypes type =
        data ? data->type : tournaments->GetSuitableTournament(SharedLeagueTypes::UserLeagues).GetTournamentType();
    // There is a text for each type, in the order of TournamentTypes.
    for (int i = 0; i < std::ssize(tournamentHelpObjects); ++i) tournamentHelpObjects[i]->SetActive(i == static_cast<int>(type));
    ShowRewards(type);
}

// Shows the reward for each range of ranks, and marks the one that contains the player's rank.
void PopupLeaderboardHelp::ShowRewards(TournamentTypes type) {
    for (const auto& old : prices->GetComponentsInChildren<LeaderboardPriceEntry>(/*withInactive=*/true)) {
        old->GetObject().Destroy();
    }
    TournamentHandler& tournament = DataFramework::Get<LeaderboardBehaviour>()->GetTournament(type);
    if (!tournament.HasData()) return;
    const auto& league = tournament.GetTournamentData()->leagueDefinition;
    const auto ownRank = tournament.GetOwnRank();
    const auto* ownTier = ownRank ? league.GetRankData(*ownRank) : nullptr;
    float y = 0;
    for (const auto& tier : league.ranks) {
        if (tier.bundleId.empty()) continue;   // the worst ranks get nothing
        LeaderboardPriceEntry& entry = Engine::SceneObject::Instantiate(priceTemplate, prices.Get());
        entry.GetObject().SetActive(true);
        entry.UpdateWithData(tier, &tier == ownTier);
        entry.GetTransform().SetAnchoredPosition({0, y});
        y -= entry.GetTransform().GetSize().y;
    }
}

}  // namespace Corvex::Zuzivaz
