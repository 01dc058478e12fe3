#include "game/events/tilesets/TileSetProgressPU.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/tilesets/PopupTileSetItem.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(TileSetProgressPU)

void TileSetProgressPU::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, tileSetItem, hint);
}

// Shows how many stones (pieces) the player has of a single tile set.
void TileSetProgressPU::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<TileSetProgressData>(newData);
    if (!data) return;
    const auto* tileSet = GetConfiguration().GetTileSet(data->id);
    Assertions::Assert::IsNotNull(tileSet, fmt::format("Collection for tileset {} is null.", data->id));
    if (!tileSet) return;
    tileSetItem->LoadTileSetInformation(*tileSet);
    tileSetItem->SetCurrentState(TileSetState::Collecting);
    tileSetItem->ShowProgress();
    // The event keeps showing a tile set after the player has completed it.
    const bool isOwned = GetPlayer().GetProgress().HasTileSet(data->id);
    hint->SetText(Translate(isOwned ? "tileSetEvent_complete" : "tileSetEvent_progress"));
}

}  // namespace Corvex::Zuzivaz
