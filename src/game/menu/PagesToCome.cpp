#include "engine/scene/ComponentTypes.h"
#include "game/menu/PageStore.h"

// Pages whose contents are still to come. They say so.
namespace Corvex {

class MenuPage : public UIPageBase {};

REGISTER_COMPONENT(MenuPage)
REGISTER_COMPONENT(PageStore)

}  // namespace Corvex
