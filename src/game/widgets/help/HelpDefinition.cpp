#include "game/widgets/help/HelpDefinition.h"

#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

void HelpDefinition::HelpEntry::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, type, value, showCondition);
}

void HelpDefinition::HelpRegion::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, text, icon, isClosed, entries);
}

void HelpDefinition::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, type, regions);
}

}  // namespace Corvex::Zuzivaz
