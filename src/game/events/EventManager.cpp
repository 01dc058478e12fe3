#include "game/events/EventManager.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(EventManager)

}  // namespace Corvex
