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

// Leaves out tile sets that have been removed from the configuration since the player won the stones.
void TileSetsProgressInfoPanel::InjectData(const Stones& justWon) {
    auto item = progressItems.begin();
    for (const auto& [id, stones] : justWon) {
        const auto* known = GetConfiguration().GetTileSet(id);
        if (!known || item == progressItems.end()) continue;
        (*item)->GetObject().SetActive(true);
        (*item)->LoadTileSetInformation(*known);
        (*item++)->UpdateValues(stones);
    }
    GetObject().SetActive(item != progressItems.begin());
    for (; item != progressItems.end(); ++item) (*item)->GetObject().SetActive(false);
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
