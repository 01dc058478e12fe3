#include "game/widgets/help/HelpDefinition.h"

#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

void HelpDefinition::HelpEntry::Describe(Engine::Fields& fields) {
    fields("type", type);
    fields("value", value);
    fields("showCondition", showCondition);
}

void HelpDefinition::HelpRegion::Describe(Engine::Fields& fields) {
    fields("text", text);
    fields("icon", icon);
    fields("isClosed", isClosed);
    fields("entries", entries);
}

void HelpDefinition::Describe(Engine::Fields& fields) {
    fields("type", type);
    fields("regions", regions);
}

}  // namespace Corvex::Zuzivaz
