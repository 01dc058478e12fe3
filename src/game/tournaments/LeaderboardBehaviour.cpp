#include "game/tournaments/LeaderboardBehaviour.h"

#include "engine/scene/ComponentTypes.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

REGISTER_COMPONENT(LeaderboardBehaviour)

RankingUserProfile LeaderboardBehaviour::GetMyRankingEntry() {
    const auto userData = DataFramework::Get<UserDataBehaviour>();
    UserProgress& progress = userData->GetProgress();
    ProfileSettings& profile = userData->GetSettings().GetProfile();

    RankingUserProfile entry;
    entry.profileName = profile.GetUserName();
    entry.profileBorderSpriteId = profile.GetBorderSpriteId();
    entry.profilePictureSpriteId = profile.GetPictureSpriteId();
    entry.selectedTileSetId = userData->GetSettings().GetSelectedTileSetId();
    entry.userId = progress.GetConfiguration().myLinkedCognitoId;
    entry.goldenStarCount = progress.GetStarCount();
    const int tournament = GetTournament(TournamentTypes::UserBlueStar).GetEventId();
    entry.blueStarCount = progress.GetTournamentScore(TournamentTypes::UserBlueStar, tournament);
    entry.maxEngagedLevel = progress.GetMaxEngagedLevel();
    entry.eocLevelIndex = progress.GetEOCWorld().GetEOCLevelIndex().GetValue();
    entry.isOwn = true;
    return entry;
}

}  // namespace Corvex
