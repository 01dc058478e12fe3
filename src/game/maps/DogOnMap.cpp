#include "game/maps/DogOnMap.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(DogOnMap)

}  // namespace Corvex
