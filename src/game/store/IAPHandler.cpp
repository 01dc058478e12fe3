#include "game/store/IAPHandler.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(IAPHandler)

}  // namespace Corvex
