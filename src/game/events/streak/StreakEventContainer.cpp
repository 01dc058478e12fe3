#include "game/events/streak/StreakEventContainer.h"

#include "engine/scene/ComponentTypes.h"
#include "game/events/streak/PopupStreakEvent.h"
#include "game/events/streak/StreakEventLook.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

REGISTER_COMPONENT(StreakEventContainer)

namespace {

StreakEventSetting& GetLighthouse() { return GetPlayer().GetProgress().GetEvent<StreakEventSetting>(); }

}  // namespace

EventSetting& StreakEventContainer::GetSetting() const { return GetLighthouse(); }
bool StreakEventContainer::IsAvailable() const {
    return GetLighthouse().IsActive() && GetLighthouse().GetHasSeenIntro() && !GetLighthouse().GetHasSeenEventCompleted();
}
// Returns how many pieces fly to the button when the player comes back from a level: one if they have won, and climb a floor
// higher.
int StreakEventContainer::TakeNewRewardCount(const ProgressStruct&) const {
    return IsAvailable() && GetLighthouse().GetHasNewsForMap() ? 1 : 0;
}

void StreakEventContainer::OnCreate() {
    EventButton::OnCreate();
    GetLighthouse().refreshStreakEvent.Add(this, &StreakEventContainer::UpdateUI);
}

void StreakEventContainer::UpdateUI() {
    EventButton::UpdateUI();
    if (IsAvailable()) StreakEventLook::ApplySkin(GetObject());
}

void StreakEventContainer::OnPressed() { Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupStreakEvent>(); }

// Ends the event, but not while the player is looking at the lighthouse.
void StreakEventContainer::OnTimeOver() {
    if (!GetLighthouse().isPopupOpen) GetLighthouse().TryValidate();
}

}  // namespace Corvex
