#include "game/events/streak/PopupStreakEventInfo.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/streak/StreakEventLook.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupStreakEventIntro)
REGISTER_COMPONENT(PopupStreakEventInfo)

void PopupStreakEventIntro::UpdatePopup(const PopupData& newData) {
    StreakEventLook::Dress(GetObject());
    onSeen = [] { GetPlayer().GetProgress().GetEvent<StreakEventSetting>().SetInteracted(true); };
}

void PopupStreakEventInfo::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, buttonText);
}

void PopupStreakEventInfo::UpdatePopup(const PopupData& newData) {
    StreakEventLook::Dress(GetObject());
    StreakEventSetting& setting = GetPlayer().GetProgress().GetEvent<StreakEventSetting>();
    buttonText->SetText(Translate(setting.GetInteracted() ? "button_ok" : "streak_event_intro_button"));
    onSeen = [&setting] { setting.SetInteracted(true); };
}

}  // namespace Corvex::Zuzivaz
