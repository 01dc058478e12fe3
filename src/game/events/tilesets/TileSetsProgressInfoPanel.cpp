#include "game/events/tilesets/TileSetsProgressInfoPanel.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/tilesets/BaseTileSetItem.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandDelegate;
using CommandLibrary::Commands;

REGISTER_COMPONENT(TileSetsProgressInfoPanel)

void TileSetsProgressInfoPanel::Describe(Engine::Fields& fields) { AUTHORED(fields, progressItems); }

void TileSetsProgressInfoPanel::InjectData(const Stones& justWon) {
    auto tileSet = justWon.begin();
    for (const auto& item : progressItems) {
        item->GetObject().SetActive(tileSet != justWon.end());
        if (tileSet == justWon.end()) continue;
        const auto& [id, stones] = *tileSet++;
        if (const auto* known = GetConfiguration().GetTileSet(id)) {
            item->LoadTileSetInformation(*known);
            item->UpdateValues(stones);
        }
    }
}

CommandDelegate TileSetsProgressInfoPanel::AnimateProgressDelegate() {
    CommandLibrary::CommandList commands;
    UserProgress& progress = GetPlayer().GetProgress();
    for (const auto& item : progressItems) {
        if (!item->GetObject().IsActiveSelf()) continue;
        commands.push_back(item->ProgressTo(progress.GetTileSet(item->GetTileSetId()).GetCount()));
    }
    return Commands::Parallel(std::move(commands));
}

}  // namespace Corvex::Zuzivaz
