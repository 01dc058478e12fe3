#include "game/popups/profile/ClubBadge.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/records/BasicClubProfile.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/content/AvatarsProvider.h"
#include "game/content/FallbackAddressable.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(ClubBadge)

void ClubBadge::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, badgeImage, laurelWreath); }

// Shows the badge of a club. A laurel wreath around it means that a member of the club has won the latest tournament of the Lantern
// Festival (EOC).
void ClubBadge::SetClubProfile(const Clubs::BasicClubProfile* clubProfile, bool canShowLaurelWreath) {
    if (!clubProfile) return GetObject().SetActive(false);
    SetBadge(clubProfile->clubData.clubBadgeId);
    const GameConfigurationWrapper& configuration = GetConfiguration();
    const TournamentData* tournament = configuration.GetTournament(TournamentTypes::UserEOC);
    const auto& wonIds = clubProfile->wonLeaderboardIds;
    const bool hasWon = tournament && std::ranges::find(wonIds, tournament->lastLeaderboardId) != wonIds.end();
    laurelWreath->SetActive(canShowLaurelWreath && hasWon && configuration.ui.eocTournaments.show);
}

void ClubBadge::SetBadge(int badgeId) {
    const auto avatars = DataFramework::Get<AddressableManager>()->GetBuiltInOrNewerAsset<AvatarsProviderAddressable>();
    if (avatars) badgeImage->SetSprite(avatars->GetClubBadge(badgeId));
}

}  // namespace Corvex::Zuzivaz
