#include "game/maps/MapHighlights.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(MapHighlights)

}  // namespace Corvex
