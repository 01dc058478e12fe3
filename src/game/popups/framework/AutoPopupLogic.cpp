#include "game/popups/framework/AutoPopupLogic.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(AutoPopupLogic)

}  // namespace Corvex
