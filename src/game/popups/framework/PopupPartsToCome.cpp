#include "game/popups/framework/PopupPartsToCome.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(FBFriendsRanking)

}  // namespace Corvex
