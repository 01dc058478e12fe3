#include "engine/graphics/Drifting.h"

#include "engine/scene/ComponentTypes.h"

namespace Engine {

REGISTER_COMPONENT(Drifting)

}  // namespace Engine
