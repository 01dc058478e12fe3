#include "game/popups/framework/PopupPartsToCome.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(FBFriendsRanking)

namespace Zuzivaz {
REGISTER_COMPONENT(ChallengeItem)
}

}  // namespace Corvex
