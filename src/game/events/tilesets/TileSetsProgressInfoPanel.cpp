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

// Shows a card for each tile set of which the player has just won stones (pieces). The cards don't count these stones yet, because
// AnimateProgressDelegate() adds them. Leaves out tile sets that have been removed from the configuration since then.
void TileSetsProgressInfoPanel::InjectData(const Stones& justWon) {
    std::size_t cards = 0;
    for (const auto& [id, stones] : justWon) {
        const auto* tileSet = GetConfiguration().GetTileSet(id);
        if (!tileSet || cards == progressItems.size()) continue;
        BaseTileSetItem& card = *progressItems[cards];
        card.GetObject().SetActive(true);
        card.LoadTileSetInformation(*tileSet);
        card.ShowProgress(/*stonesToLeaveOut=*/stones);
        ++cards;
    }
    GetObject().SetActive(cards > 0);
    for (std::size_t i = cards; i < progressItems.size(); ++i) progressItems[i]->GetObject().SetActive(false);
}

// Lets all cards count up to the number of stones (pieces of a tile set) that the player has now.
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
