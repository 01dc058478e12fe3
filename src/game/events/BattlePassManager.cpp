#include "game/events/BattlePassManager.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(BattlePassManager)

}  // namespace Corvex
