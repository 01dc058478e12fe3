#include "game/events/TriggerManager.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(TriggerManager)

}  // namespace Corvex
