#include "game/play/popups/PopupAbortLevel.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupAbortLevel)

}  // namespace Corvex::Zuzivaz
