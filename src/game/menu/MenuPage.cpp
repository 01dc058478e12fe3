#include "game/menu/MenuPage.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(MenuPage)

}  // namespace Corvex
