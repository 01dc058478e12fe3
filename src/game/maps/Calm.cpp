#include "game/maps/Calm.h"

#include "game/events/BattlePassManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/mini/MiniTournamentManager.h"

namespace Corvex {

using Popup::PopupManager;

Calm::Calm(int popups) : popups(popups), token(PopupManager::firstPopupOpening.Add([this] { ++this->popups; })) {}
Calm::~Calm() { PopupManager::firstPopupOpening.Remove(token); }

bool Calm::HasRoomFor(CanWait canWait) const {
    const bool isFree = popups < mostPopups && PopupManager::GetInstance().IsQuiet();
    return isFree || !canWait || !canWait();
}

bool News::Lighthouse() { return !GetPlayer().GetProgress().GetEvent<StreakEventSetting>().GetInteracted(); }

bool News::SuperBooster() {
    const SuperBoosterSetting& setting = GetPlayer().GetProgress().GetEvent<SuperBoosterSetting>();
    return !setting.GetHasSeenIntro() || setting.IsEventOver();
}

// One that has ended has paid what was won, and only says goodbye.
bool News::Regatta() { return !MiniTournamentManager::GetSetting().GetHasSeenIntro(); }

bool News::CityPass() { return BattlePassManager::GetInstance()->GetBPState() != BattlePassState::InLastBattlePass; }

}  // namespace Corvex
