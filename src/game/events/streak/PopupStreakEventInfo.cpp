#include "game/events/streak/PopupStreakEventInfo.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupStreakEventIntro)
REGISTER_COMPONENT(PopupStreakEventInfo)

void PopupStreakEventIntro::UpdatePopup(const PopupData& newData) {
    if (newData) onClose = newData->onClose;
    DataFramework::Get<UserDataBehaviour>()->GetProgress().GetStreakEventSetting().SetInteracted(true);
}

}  // namespace Corvex::Zuzivaz
