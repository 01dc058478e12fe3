#include "game/events/streak/PopupStreakEventInfo.h"

#include "engine/scene/ComponentTypes.h"
#include "game/events/streak/StreakEventLook.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupStreakEventIntro)
REGISTER_COMPONENT(PopupStreakEventInfo)

void PopupStreakEventIntro::UpdatePopup(const PopupData& newData) {
    StreakEventLook::Dress(GetObject());
    GetPlayer().GetProgress().GetStreakEventSetting().SetInteracted(true);
}

void PopupStreakEventInfo::UpdatePopup(const PopupData& newData) {
    StreakEventLook::Dress(GetObject());
}

}  // namespace Corvex::Zuzivaz
