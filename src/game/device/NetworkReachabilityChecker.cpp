#include "game/device/NetworkReachabilityChecker.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(NetworkReachabilityChecker)

}  // namespace Corvex
