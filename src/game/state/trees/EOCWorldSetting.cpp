#include "game/state/trees/EOCWorldSetting.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

EOCWorldSetting::EOCWorldSetting(UserProgress& userProgress) : WorldSetting(userProgress) {
    SetName("eocWorld");
    AddSyncedSettings(eocLevelIndex, eocTournamentId, eocWonLevels);
}

const WorldSetting::City* EOCWorldSetting::GetLastCity() const {
    return GetUserProgress().GetConfiguration().GetLastCity(true);
}

bool EOCWorldSetting::GetUnlocked() {
    return DataFramework::Get<GameConfigBehaviour>()->GetUI().eocTournaments.show && WorldSetting::GetUnlocked();
}

int EOCWorldSetting::GetNumberOfTournamentPlayed() const {
    const City* last = GetLastCity();
    if (!last) return 0;
    const auto since = Engine::Clock::GetUtc() - Extension::Int64Extension::ToDateTime(last->releaseTimestamp, false);
    return static_cast<int>(since / std::chrono::weeks(1));
}

}  // namespace Corvex
