#include "game/logins/AppleSignInHelper.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(AppleSignInHelper)

}  // namespace Corvex
