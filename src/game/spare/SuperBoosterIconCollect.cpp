#include "game/spare/SuperBoosterIconCollect.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/boosters/SuperBoosterLook.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

REGISTER_COMPONENT(SuperBoosterIconCollect)

void SuperBoosterIconCollect::Describe(Engine::Fields& fields) {
    GenericIconCollect::Describe(fields);
    LIST_FIELDS(fields, icon);
}

// Lets the icon of the last super booster fly to the booster's button.
void SuperBoosterIconCollect::ShowAnim(std::function<void()> newOnHit) {
    icon->SetSprite(SuperBoosterLook(GetPlayer().GetProgress().GetLastSuperBoosterType()).GetPicture("badge"));
    GenericIconCollect::ShowAnim(std::move(newOnHit));
}

}  // namespace Corvex
