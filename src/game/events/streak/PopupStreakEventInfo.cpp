#include "game/events/streak/PopupStreakEventInfo.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/streak/PopupStreakEvent.h"
#include "game/events/streak/StreakEventLook.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupStreakEventIntro)
REGISTER_COMPONENT(PopupStreakEventInfo)

namespace {

StreakEventSetting& GetSetting() { return GetPlayer().GetProgress().GetEvent<StreakEventSetting>(); }

// Called when the player closes a popup about the event. The first time, the lighthouse opens in its place.
void OpenLighthouseOnce() {
    const bool isFirstTime = !GetSetting().GetHasSeenIntro();
    if (!isFirstTime) return;
    GetSetting().SetHasSeenIntro(true);
    const bool isRunning = GetSetting().TryValidate();   // the event may have ended while the popup was open
    if (isRunning) Popup::PopupManager::GetInstance().ShowPopup<PopupStreakEvent>();
}

}  // namespace

void PopupStreakEventIntro::UpdatePopup(const PopupData& newData) {
    StreakEventLook::ApplySkin(GetObject());
    onSeen = OpenLighthouseOnce;
}

void PopupStreakEventInfo::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, buttonText);
}

void PopupStreakEventInfo::UpdatePopup(const PopupData& newData) {
    StreakEventLook::ApplySkin(GetObject());
    buttonText->SetText(Translate(GetSetting().GetHasSeenIntro() ? "button_ok" : "streak_event_intro_button"));
    onSeen = OpenLighthouseOnce;
}

}  // namespace Corvex::Zuzivaz
