#include "game/device/LocalNotificationHandler.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex::LNS {

REGISTER_COMPONENT(LocalNotificationHandler)

}  // namespace Corvex::LNS
