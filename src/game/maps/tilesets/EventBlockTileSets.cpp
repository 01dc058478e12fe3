#include "game/maps/tilesets/EventBlockTileSets.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/tilesets/TileSetEvents.h"
#include "game/maps/tilesets/TileSetEventItem.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(EventBlockTileSets)

void EventBlockTileSets::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, eventItem); }

bool EventBlockTileSets::IsReached() const { return TileSetEvents::IsMinTileSetsEventLevelReached(); }
int EventBlockTileSets::GetFirstLevel() const { return GetConfiguration().ui.tileSetEvent.minLevel + 1; }
int EventBlockTileSets::GetClaimableCount() const { return TileSetEventItem::IsGiftClaimable(); }

void EventBlockTileSets::Refresh() { eventItem->UpdateStatus(); }

void EventBlockTileSets::OnPageOpened() {
    auto* tutorial = FTUEManager::GetInstance()->GetCurrentFTUE<TileSetsStartFTUE>();
    if (tutorial) tutorial->playButton = eventItem->GetPlayButton();
}

}  // namespace Corvex::Zuzivaz
