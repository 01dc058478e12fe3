#include "game/menu/PageMaps.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/TileSetTutorials.h"

namespace Corvex {

REGISTER_COMPONENT(PageMaps)

void PageMaps::Describe(Engine::Fields& fields) {
    UIPageBase::Describe(fields);
    LIST_FIELDS(fields, levelMap);
}

void PageMaps::OnWidthChanged() {
    if (levelMap) levelMap->SetWidth(GetWidth());
}

void PageMaps::OnScreenScrolledIn() {
    isScrolledIn = true;
    if (auto* tutorial = FTUEManager::GetInstance()->GetCurrentFTUE<TileSetWonFTUE>()) tutorial->onMapPage = true;
}

}  // namespace Corvex
