#include "game/ads/none/AdProvider.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex::Ads::None {

REGISTER_COMPONENT_AS(NoAdProvider, AdProvider)

}  // namespace Corvex::Ads::None
