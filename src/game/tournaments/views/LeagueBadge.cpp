#include "game/tournaments/views/LeagueBadge.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/content/TournamentAssets.h"
#include "game/tournaments/TournamentHandler.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(LeagueBadge)

void LeagueBadge::Describe(Engine::Fields& fields) { AUTHORED(fields, badgeRenderer, arrowRenderer); }

// Shows the league in which a player with this rank will be after the tournament. If that is another league than now, an arrow
// points up or down. `rank` starts at 1, and is -1 if the player has none.
void LeagueBadge::Init(TournamentTypes type, int league, int rank) {
    constexpr int highest = static_cast<int>(LeagueType::Diamond);
    // If `promotionRanks` is 10, only the ranks 1 to 9 are promoted. The server uses the same limits.
    const int firstNotPromoted = TournamentHandler::promotionRanks[type];
    const int firstRelegated = TournamentHandler::targetSize[type] - TournamentHandler::relegationRanks[type];
    const bool isRanked = rank >= 0;
    int change = 0;
    if (isRanked && rank < firstNotPromoted) {
        change = league < highest ? 1 : 0;
    } else if (isRanked && rank >= firstRelegated && league > 0) {
        change = -1;
    }
    const auto badge = LeagueAssets::GetBadge(static_cast<LeagueType>(league + change));
    badgeRenderer->SetEnabled(badge != nullptr);
    badgeRenderer->SetSprite(badge);
    arrowRenderer->SetEnabled(badge && change != 0);
    arrowRenderer->SetSprite(change > 0 ? LeagueAssets::GetUpArrow() : LeagueAssets::GetDownArrow());
}

}  // namespace Corvex::Zuzivaz
