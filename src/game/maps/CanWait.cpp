#include "game/maps/CanWait.h"

#include "game/events/BattlePassManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/mini/MiniTournamentManager.h"

namespace Corvex {

bool CanWait::Lighthouse() { return !GetPlayer().GetProgress().GetEvent<StreakEventSetting>().GetHasSeenIntro(); }

// Returns true if the popup of the super booster event would only announce something. It can be skipped then if the player has
// already seen several popups.
bool CanWait::SuperBooster() {
    const SuperBoosterSetting& setting = GetPlayer().GetProgress().GetEvent<SuperBoosterSetting>();
    return !setting.GetHasSeenIntro() || setting.IsEventOver();
}

// True if the popup would introduce a race or announce the end of a regatta. Both can be skipped: at the end of a regatta, the
// player already has the prize.
bool CanWait::Regatta() { return !MiniTournamentManager::GetSetting().GetHasSeenIntro(); }

bool CanWait::CityPass() { return BattlePassManager::GetInstance()->GetBPState() != BattlePassState::Ended; }

}  // namespace Corvex
