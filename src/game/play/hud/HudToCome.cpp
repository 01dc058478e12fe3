#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/play/hud/PowerUpManager.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PowerUpBase)
REGISTER_COMPONENT(PowerUpDart)
REGISTER_COMPONENT(PowerUpHighlight)
REGISTER_COMPONENT(PowerUpUndo)
REGISTER_COMPONENT(PowerUpManager)

void PowerUpManager::Describe(Engine::Fields& fields) {
    fields("shuffle", shuffle);
    fields("undo", undo);
    fields("dart", dart);
    fields("highlight", highlight);
}

}  // namespace Corvex::Zuzivaz
