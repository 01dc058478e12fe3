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

void TileSetsProgressInfoPanel::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, progressItems); }

// Players collect stones, which are pieces of a tile set, until they have the whole set. `justWon` says how many stones of which
// tile sets the player has just won. Shows a card with the player's progress for each of these tile sets.
void TileSetsProgressInfoPanel::InjectData(const Stones& justWon) {
    std::size_t usedCards = 0;
    for (const auto& [id, stones] : justWon) {
        const auto* tileSet = GetConfiguration().GetTileSet(id);
        const bool isCardLeft = usedCards < progressItems.size();
        if (!tileSet || !isCardLeft) continue;
        BaseTileSetItem& card = *progressItems[usedCards];
        ++usedCards;
        card.GetObject().SetActive(true);
        card.LoadTileSetInformation(*tileSet);
        card.ShowProgress(/*stonesToLeaveOut=*/stones);   // AnimateProgressDelegate() adds the new stones with an animation
    }
    GetObject().SetActive(usedCards > 0);
    for (std::size_t i = usedCards; i < progressItems.size(); ++i) progressItems[i]->GetObject().SetActive(false);
}

// Lets all cards count up to the number of stones (pieces of a tile set) that the player has now.
CommandDelegate TileSetsProgressInfoPanel::AnimateProgressDelegate() {
    CommandLibrary::CommandList commands;
    UserProgress& progress = GetPlayer().GetProgress();
    for (const auto& item : progressItems) {
        const bool isUsed = item->GetObject().IsActiveSelf();   // InjectData() hides the cards that it doesn't need
        if (!isUsed) continue;
        commands.push_back(item->ProgressTo(progress.GetTileSet(item->GetTileSetId()).GetCount()));
    }
    return Commands::Parallel(std::move(commands));
}

}  // namespace Corvex::Zuzivaz
