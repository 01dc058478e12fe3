#include "game/tournaments/views/LeagueBadge.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/content/TournamentAssets.h"
#include "game/tournaments/TournamentHandler.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(LeagueBadge)

namespace {

// Returns 1 if a player with this rank will be promoted to the next league after the tournament, -1 if they will be relegated, and
// 0 if they stay in their league. `rank` starts at 1.
int GetLeagueChange(TournamentTypes type, int league, int rank) {
    constexpr int highestLeague = static_cast<int>(LeagueType::Diamond), lowestLeague = 0;
    // If `promotionRanks` is 10, only the ranks 1 to 9 are promoted. The server uses the same limits.
    const int firstNotPromoted = TournamentHandler::promotionRanks[type];
    const int firstRelegated = TournamentHandler::targetSize[type] - TournamentHandler::relegationRanks[type];
    if (rank < firstNotPromoted) return league < highestLeague ? 1 : 0;
    if (rank >= firstRelegated) return league > lowestLeague ? -1 : 0;
    return 0;
}

}  // namespace

void LeagueBadge::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, badgeRenderer, arrowRenderer); }

// After a tournament, the best players of a league are promoted to the next one, and the worst are relegated. Shows the badge of
// the league in which a player with this `rank` will be then, and an arrow if that isn't their present `league`. `rank` starts at
// 1, and is -1 if the player has none.
void LeagueBadge::Init(TournamentTypes type, int league, int rank) {
    const int change = rank >= 0 ? GetLeagueChange(type, league, rank) : 0;
    const auto badge = LeagueAssets::GetBadge(static_cast<LeagueType>(league + change));
    badgeRenderer->SetEnabled(badge != nullptr);
    badgeRenderer->SetSprite(badge);
    arrowRenderer->SetEnabled(badge && change != 0);
    arrowRenderer->SetSprite(change > 0 ? LeagueAssets::GetUpArrow() : LeagueAssets::GetDownArrow());
}

}  // namespace Corvex::Zuzivaz
