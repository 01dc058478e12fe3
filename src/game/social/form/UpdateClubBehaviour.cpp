#include "game/social/form/UpdateClubBehaviour.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(UpdateClubBehaviour)

}  // namespace Corvex::Zuzivaz
