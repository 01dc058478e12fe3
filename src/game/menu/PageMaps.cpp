#include "game/menu/PageMaps.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(PageMaps)

void PageMaps::Describe(Engine::Fields& fields) {
    UIPageBase::Describe(fields);
    AUTHORED(fields, levelMap);
}

void PageMaps::OnWidthChanged() {
    if (levelMap) levelMap->SetWidth(GetWidth());
}

void PageMaps::OnScreenScrolledIn() {
    isScrolledIn = true;
    if (levelMap) levelMap->TryShowEvents(false);
}

}  // namespace Corvex
