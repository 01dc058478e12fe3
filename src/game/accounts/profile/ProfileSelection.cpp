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

// Returns the best league that the player has reached, or -1.
int GetMaxLeague() {
    const GameConfigurationWrapper& configuration = GetConfiguration();
    const TournamentData* tournament = configuration.GetTournament(TournamentTypes::UserBlueStar);
    const bool mayPlay = GetPlayer().GetProgress().GetCurrentLevelIndex() >= configuration.ui.blueStarTournaments.minLevel;
    return tournament && mayPlay ? tournament->tournamentInfo.maxLeague : -1;   // the backend adds tournamentInfo for this player
}

}  // namespace

bool ProfileSelection::IsUnlockable(const ProfileSelectionData& data) {
    return data.unlockType != WorldProgress || std::ssize(GetConfiguration().GetCities(true)) >= data.unlockValue;
}

bool ProfileSelection::IsUnlocked(const ProfileSelectionData& data) {
    switch (data.unlockType) {
        case None: return true;
        case WorldProgress: return GetPlayer().GetProgress().GetMaxWorld() >= data.unlockValue;
        case LeagueProgress: return GetMaxLeague() >= data.unlockValue;
        case BattlePassProgress: return IsBought(data, true);
    }
    return false;
}

bool ProfileSelection::IsBought(const ProfileSelectionData& data, bool ignoreGoldPrice) {
    if (!ignoreGoldPrice && data.goldPrice < 1) return true;
    const UserProgress& progress = GetPlayer().GetProgress();
    const auto& bought = data.contentType == ProfileSelectionContentType::Picture ? progress.GetBoughtPictures()
                                                                                  : progress.GetBoughtFrames();
    return std::ranges::find(bought, data.contentValue) != bought.end();
}

bool ProfileSelection::IsUsed(const ProfileSelectionData& data) {
    const ProfileSettings& profile = GetPlayer().GetSettings().GetProfile();
    return data.contentValue == (data.contentType == ProfileSelectionContentType::Picture ? profile.GetPictureSpriteId()
                                                                                          : profile.GetBorderSpriteId());
}

void ProfileSelection::Use(const ProfileSelectionData& data) {
    ProfileSettings& profile = GetPlayer().GetSettings().GetProfile();
    if (data.contentType == ProfileSelectionContentType::Picture) {
        profile.SetPictureSpriteId(data.contentValue);
    } else {
        profile.SetBorderSpriteId(data.contentValue);
    }
}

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
            const auto* city = GetConfiguration().GetCity(data.unlockValue - 1);
            return Translate("pu_message_unlockWorldProgress",
                             city ? city->GetLocalizedName() : std::to_string(data.unlockValue - 1));
        }
    }
    return {};
}

}  // namespace Corvex
