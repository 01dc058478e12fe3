#include "game/popups/messages/PopupDog.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupDog)

}  // namespace Corvex::Zuzivaz
