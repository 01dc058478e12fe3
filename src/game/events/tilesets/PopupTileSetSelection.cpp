#include "game/events/tilesets/PopupTileSetSelection.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/RuntimeAddressables.h"
#include "game/events/tilesets/InterfaceTileSetUi.h"
#include "game/events/tilesets/PopupTileSetItem.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Logger.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/TileSetEventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;

REGISTER_COMPONENT(PopupTileSetSelection)

// Lets new players choose between two tile sets after their first level, if the configuration offers this choice to them.
CommandLibrary::CommandEnumerator PopupTileSetSelection::ShowIfOffered() {
    const auto* offer = GetConfiguration().GetCasualTileset();
    const bool hasJustWonTheFirstLevel = GetPlayer().GetProgress().GetMax() == WorldLevelIndex{0, 1};
    const bool hasChosen = GetPlayer().GetProgress().GetTileSetEvent().GetSelectedTilesetFirstTime();
    if (!offer || !hasJustWonTheFirstLevel || hasChosen) co_return;
    PopupTileSetSelectionData data;
    data.swapTilesPositions = offer->swapPositions;
    co_yield PopupManager::GetInstance().ShowIfFree<PopupTileSetSelection>(data);
}

void PopupTileSetSelection::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, choices, tileSetIds, leftSideX, rightSideX, tilesFakeButton, tilesFakeSymbol);
}

void PopupTileSetSelection::OnCreate() {
    PopupBase::OnCreate();
    for (const auto& choice : choices) choice->click.Add(this, &PopupTileSetSelection::OnTileSetSelected);
}

// Shows both tile sets, which the player owns from now on. The popup covers the map's button for tile sets, so it shows a copy of
// that button in the same place. Players then know where they can change the tile set later.
void PopupTileSetSelection::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<PopupTileSetSelectionData>(newData);
    isChosen = false;
    tilesFakeButton->GetObject().SetActive(false);   // until OnFadedIn()
    const auto& mapButton = InterfaceTileSetUi::GetInstance();
    const bool hasMapButton = mapButton && mapButton->GetObject().IsActive();
    tilesButtonPlace = hasMapButton ? std::optional(mapButton->GetTransform().GetPosition()) : std::nullopt;
    if (hasMapButton) tilesFakeSymbol->SetSprite(mapButton->GetSymbol());
    for (std::size_t i = 0; i < choices.size(); ++i) {
        const auto* tileSet = GetConfiguration().GetTileSet(tileSetIds.at(i));
        if (!tileSet) continue;
        GetPlayer().GetProgress().GetTileSet(tileSet->tileSetId).SetOwned(true);
        choices[i]->LoadTileSetInformation(*tileSet);
        choices[i]->SetCurrentState(TileSetState::Collected);
        const bool areSwapped = data && data->swapTilesPositions;   // the configuration can swap the two sides
        const bool isFirst = i == 0;
        const bool isLeft = areSwapped ? !isFirst : isFirst;
        choices[i]->GetTransform().SetAnchoredPosition(
            {isLeft ? leftSideX : rightSideX, choices[i]->GetTransform().GetAnchoredPosition().y});
    }
}

void PopupTileSetSelection::OnFadedIn() {
    if (!tilesButtonPlace) return;
    tilesFakeButton->SetPosition(*tilesButtonPlace);
    tilesFakeButton->GetObject().SetActive(true);
}

// Downloads the tile set that the player has tapped, if necessary. If this fails, the popup closes, and the player keeps the tile
// set that they have had so far.
void PopupTileSetSelection::OnTileSetSelected(int tileSetId) {
    if (isChosen) return;
    isChosen = true;
    const int id = tileSetId == 0 ? ContentContainer::defaultTileSetId : tileSetId;   // 0 is the ID of a legacy tile set
    const auto onLoaded = [self = Engine::Handle(this), id](const auto&) {
        if (self) self->OnTileSetLoaded(id);
    };
    const auto onFailure = [self = Engine::Handle(this)] {
        Logger::Log(Logger::LogCode::GameViewLoadingError, "Failed to load tileset");
        if (self) self->ClosePopup();
    };
    const RuntimeTileSetAddressable tileSet(GetConfiguration().GetTileSetName(id));
    // Without this, a package that was damaged on the server isn't downloaded again for a day.
    DataFramework::Get<AddressableManager>()->AllowRetry(tileSet.GetTileSetDataAssetAddress());
    tileSet.GetDataAsync(onLoaded, onFailure);
}

// Uses the chosen tile set in the player's levels from now on, and reports the choice to analytics.
void PopupTileSetSelection::OnTileSetLoaded(int tileSetId) {
    GetPlayer().GetSettings().SetSelectedTileSetId(tileSetId);
    GetPlayer().GetProgress().GetTileSetEvent().SetSelectedTilesetFirstTime(true);   // the player has chosen at least once
    GetPlayer().SyncWithServer();
    AnalyticsDataDispatching::AnalyticsCasualTilesetSelectionData record;
    // The popup only offers the default tile set and one other, which analytics calls "Fruity".
    record.SetTilesetSelected(tileSetId == ContentContainer::defaultTileSetId ? "Classic" : "Fruity");
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireCasualTilesetSelected(record);
    ClosePopup();
}

}  // namespace Corvex::Zuzivaz
