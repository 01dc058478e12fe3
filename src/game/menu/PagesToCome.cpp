#include "engine/scene/ComponentTypes.h"
#include "game/menu/UIPageBase.h"

// Pages whose contents are still to come. They say so.
namespace Corvex {

class MenuPage : public UIPageBase {};

REGISTER_COMPONENT(MenuPage)

}  // namespace Corvex
