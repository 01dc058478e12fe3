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

const WorldSetting::City* EOCWorldSetting::GetLastCity() const {
    return GetUserProgress().GetConfiguration().GetLastCity(true);
}

bool EOCWorldSetting::GetUnlocked() {
    const bool isShown = DataFramework::Get<GameConfigBehaviour>()->GetUI().eocTournaments.show;
    return isShown && (!GetUserProgress().GetMaxCity() || IsLastCityFinished());
}

bool EOCWorldSetting::IsOpen() {
    if (GetUnlocked()) return true;
    const City* last = GetLastCity();
    const bool isBeforeNewCity = last && GetUserProgress().GetMax() == WorldLevelIndex{last->cityId, 0};
    return isBeforeNewCity && DataFramework::Get<GameConfigBehaviour>()->GetUI().eocTournaments.show &&
           GetUserProgress().GetPlayedFTUEs().contains(GetFTUEName<EOCFTUE>());   // the player has been to the festival before
}

int EOCWorldSetting::GetNumberOfTournamentPlayed() const {
    const City* last = GetLastCity();
    if (!last) return 0;
    const auto since = Engine::Clock::GetUtc() - Extension::Int64Extension::ToDateTime(last->releaseTimestamp, false);
    return static_cast<int>(since / std::chrono::weeks(1));
}

}  // namespace Corvex
