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

// Opens the lighthouse in place of the popup that has announced it.
void Begin() {
    if (GetSetting().GetInteracted()) return;
    GetSetting().SetInteracted(true);
    Popup::PopupManager::GetInstance().ShowPU<PopupStreakEvent>();
}

}  // namespace

void PopupStreakEventIntro::UpdatePopup(const PopupData& newData) {
    StreakEventLook::Dress(GetObject());
    onSeen = Begin;
}

void PopupStreakEventInfo::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, buttonText);
}

void PopupStreakEventInfo::UpdatePopup(const PopupData& newData) {
    StreakEventLook::Dress(GetObject());
    buttonText->SetText(Translate(GetSetting().GetInteracted() ? "button_ok" : "streak_event_intro_button"));
    onSeen = Begin;
}

}  // namespace Corvex::Zuzivaz
