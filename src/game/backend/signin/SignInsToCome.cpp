#include "game/backend/signin/SignInsToCome.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(AppleSignInHelper)
REGISTER_COMPONENT(FBHandler)
REGISTER_COMPONENT(GoogleSignInHelper)

}  // namespace Corvex
