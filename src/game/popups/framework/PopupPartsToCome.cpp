#include "game/popups/framework/PopupPartsToCome.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(AutoPopupManager)
REGISTER_COMPONENT(FBFriendsRanking)

namespace UI {
REGISTER_COMPONENT(DownloadProgressBar)
}

namespace Zuzivaz {
REGISTER_COMPONENT(ChallengeItem)
}

}  // namespace Corvex
