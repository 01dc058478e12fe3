#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/widgets/scroll/ScrollViewDots.h"
#include "game/widgets/scroll/ScrollViewExtended.h"

namespace Corvex::UI {

REGISTER_COMPONENT(ScrollViewDots)
REGISTER_COMPONENT(ScrollViewExtended)

void ScrollViewDots::Describe(Engine::Fields& fields) {
    AUTHORED(fields, image, active, inActive);
}

}  // namespace Corvex::UI
