#include "game/events/Challenges.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(Challenges)

}  // namespace Corvex::Zuzivaz
