#include "game/state/trees/EOCWorldSetting.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/FTUEData.h"

namespace Corvex {

struct EOCFTUE;

EOCWorldSetting::EOCWorldSetting(UserProgress& userProgress) : WorldSetting(userProgress) {
    SetName("eocWorld");
    AddSyncedSettings(eocLevelIndex, eocTournamentId, eocWonLevels);
}

const WorldSetting::City* EOCWorldSetting::GetPreviousCity() const {
    return GetUserProgress().GetConfiguration().GetLastCity(/*releasedContentOnly=*/true);
}

bool EOCWorldSetting::GetUnlocked() {
    const bool isShown = DataFramework::Get<GameConfigBehaviour>()->GetUI().eocTournaments.show;
    return isShown && (!GetUserProgress().GetMaxCity() || IsPreviousCityFinished());
}

// Returns true if the player can go to the Lantern Festival (EOC). It is for players who have finished all cities. When a new city
// is released, they have to finish that first. But if they know the festival, it stays open until they win the city's first level.
bool EOCWorldSetting::CanBeVisited() {
    if (GetUnlocked()) return true;   // the player has no other city to play in
    const City* newestCity = GetPreviousCity();   // the festival comes after all cities
    const bool isAtStartOfNewestCity = newestCity && GetUserProgress().GetMax() == WorldLevelIndex{newestCity->cityId, 0};
    const bool isShown = DataFramework::Get<GameConfigBehaviour>()->GetUI().eocTournaments.show;
    // The festival starts with a tutorial. So players who have seen the tutorial have been there before.
    const bool hasBeenThere = GetUserProgress().GetPlayedFTUEs().contains(GetFTUEName<EOCFTUE>());
    return isAtStartOfNewestCity && isShown && hasBeenThere;
}

// The Lantern Festival has one tournament in each week since the last city was released. Returns how many there were, even if the
// player didn't take part.
int EOCWorldSetting::CountTournamentsSinceLastCity() const {
    const City* lastCity = GetPreviousCity();
    if (!lastCity) return 0;
    const auto releaseDate = Extension::Int64Extension::ToDateTime(lastCity->releaseTimestamp, /*asLocal=*/false);
    return static_cast<int>((Engine::Clock::GetUtc() - releaseDate) / std::chrono::weeks(1));
}

}  // namespace Corvex
