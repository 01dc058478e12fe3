#include "game/widgets/help/HelpDefinition.h"

#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

void HelpDefinition::HelpEntry::Describe(Engine::Fields& fields) {
    AUTHORED(fields, type, value, showCondition);
}

void HelpDefinition::HelpRegion::Describe(Engine::Fields& fields) {
    AUTHORED(fields, text, icon, isClosed, entries);
}

void HelpDefinition::Describe(Engine::Fields& fields) {
    AUTHORED(fields, type, regions);
}

}  // namespace Corvex::Zuzivaz
