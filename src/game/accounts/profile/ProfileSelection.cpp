#include "game/accounts/profile/ProfileSelection.h"

#include <algorithm>

#include "engine/core/Enum.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using enum ProfileSelectionUnlockType;

namespace {

// Returns the best league that the player has reached in the tournaments for blue stars, or -1 if they can't play these.
int GetMaxLeague() {
    const GameConfigurationWrapper& configuration = GetConfiguration();
    const TournamentData* tournament = configuration.GetTournament(TournamentTypes::UserBlueStar);
    const bool mayPlay = GetPlayer().GetProgress().GetCurrentLevelIndex() >= configuration.ui.blueStarTournaments.minLevel;
    return tournament && mayPlay ? tournament->tournamentInfo.maxLeague : -1;   // the backend adds tournamentInfo for this player
}

// Returns true if the player has bought this picture or frame, or has won it with the city pass.
bool HasReceived(const ProfileSelectionData& data) {
    const UserProgress& progress = GetPlayer().GetProgress();
    const bool isPicture = data.contentType == ProfileSelectionContentType::Picture;
    const std::vector<int>& receivedIds = isPicture ? progress.GetBoughtPictures() : progress.GetBoughtFrames();
    return std::ranges::find(receivedIds, data.contentValue) != receivedIds.end();
}

}  // namespace

// Pictures and frames for a city are hidden until the city is released.
bool ProfileSelection::IsUnlockable(const ProfileSelectionData& data) {
    if (data.unlockType != WorldProgress) return true;
    return std::ssize(GetConfiguration().GetCities(/*releasedContentOnly=*/true)) >= data.unlockValue;
}

// Returns true if the player may use this picture or frame, or may buy it if it has a price.
bool ProfileSelection::IsUnlocked(const ProfileSelectionData& data) {
    switch (data.unlockType) {
        case None: return true;
        case WorldProgress: return GetPlayer().GetProgress().GetMaxWorld() >= data.unlockValue;
        case LeagueProgress: return GetMaxLeague() >= data.unlockValue;
        case BattlePassProgress: return HasReceived(data);
    }
    return false;
}

bool ProfileSelection::IsFreeOrBought(const ProfileSelectionData& data) {
    const bool isFree = data.goldPrice < 1;
    return isFree || HasReceived(data);
}

bool ProfileSelection::IsUsed(const ProfileSelectionData& data) {
    const ProfileSettings& profile = GetPlayer().GetSettings().GetProfile();
    return data.contentValue == (data.contentType == ProfileSelectionContentType::Picture ? profile.GetPictureSpriteId()
                                                                                          : profile.GetBorderSpriteId());
}

// Changes the picture or frame of the player's profile.
void ProfileSelection::Use(const ProfileSelectionData& data) {
    ProfileSettings& profile = GetPlayer().GetSettings().GetProfile();
    if (data.contentType == ProfileSelectionContentType::Picture) {
        profile.SetPictureSpriteId(data.contentValue);
    } else {
        profile.SetBorderSpriteId(data.contentValue);
    }
}

// Returns a text that tells the player how to unlock this picture or frame.
std::string ProfileSelection::ExplainLock(const ProfileSelectionData& data) {
    switch (data.unlockType) {
        case None: return {};
        case BattlePassProgress: return Translate("pu_message_unlockBattlePass");
        case LeagueProgress: {
            std::string league = Engine::ToName(static_cast<LeagueType>(data.unlockValue));
            league[0] = static_cast<char>(std::tolower(league[0]));
            return Translate("pu_message_unlockLeague", Translate("league_" + league));
        }
        case WorldProgress: {
            const int cityToFinish = data.unlockValue - 1;   // its end is where the player reaches the required city
            const auto* city = GetConfiguration().GetCity(cityToFinish);
            return Translate("pu_message_unlockWorldProgress", city ? city->GetLocalizedName() : std::to_string(cityToFinish));
        }
    }
    return {};
}

}  // namespace Corvex
