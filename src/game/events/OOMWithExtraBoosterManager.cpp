#include "game/events/OOMWithExtraBoosterManager.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(OOMWithExtraBoosterManager)

}  // namespace Corvex
