#include "game/events/LuckyStreakManager.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(LuckyStreakManager)

}  // namespace Corvex
