#include "game/events/WelcomeWagonManager.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(WelcomeWagonManager)

}  // namespace Corvex
