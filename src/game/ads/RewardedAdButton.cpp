#include "game/ads/RewardedAdButton.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(RewardedAdButton)

}  // namespace Corvex
