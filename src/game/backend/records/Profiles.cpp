#include "game/backend/records/Profiles.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/ManagersToCome.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {
namespace {

std::string GetMyId() {
    const auto* config = GameConfigBehaviour::GetCurrent();
    const auto* document = config ? config->GetGameConfiguration() : nullptr;
    return document ? document->myLinkedCognitoId : std::string();
}

}  // namespace

bool UserProfile::IsMine() const { return userId == GetMyId(); }

RankingUserProfile RankingUserProfile::GetMyRankingEntry() {
    RankingUserProfile entry;
    const auto userData = DataFramework::Get<UserDataBehaviour>();
    if (!userData) return entry;
    UserProgress& progress = userData->GetProgress();
    UserSettings& settings = userData->GetSettings();

    entry.profileName = settings.GetProfile().GetUserName();
    entry.profileBorderSpriteId = settings.GetProfile().GetBorderSpriteId();
    entry.profilePictureSpriteId = settings.GetProfile().GetPictureSpriteId();
    entry.selectedTileSetId = settings.GetSelectedTileSetId();
    entry.userId = GetMyId();
    entry.goldenStarCount = progress.GetStarCount();
    const int tournament = DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserBlueStar).GetEventId();
    entry.blueStarCount = progress.GetTournamentScore(TournamentTypes::UserBlueStar, tournament);
    entry.maxEngagedLevel = progress.GetMaxEngagedLevel();
    entry.eocLevelIndex = progress.GetEOCWorld().GetEOCLevelIndex().GetValue();
    entry.isOwn = true;
    return entry;
}

}  // namespace Corvex
