#include "game/ads/AdProvider.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex::Ads::AdMob {

REGISTER_COMPONENT(AdProvider)

}  // namespace Corvex::Ads::AdMob
