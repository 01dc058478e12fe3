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
    co_yield PopupManager::GetInstance().ShowIfFree<PopupTileSetSelection>(data);   // does nothing if the player is busy
}

void PopupTileSetSelection::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, choices, tileSetIds, leftSideX, rightSideX, tilesFakeButton, tilesFakeSymbol);
}

void PopupTileSetSelection::OnCreate() {
    PopupBase::OnCreate();
    for (const auto& choice : choices) choice->click.Add(this, &PopupTileSetSelection::OnTileSetSelected);
}

// Shows the two tile sets between which a new player can choose. A tile set is a collection of pictures for the tiles in levels.
void PopupTileSetSelection::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<PopupTileSetSelectionData>(newData);
    isChosen = false;
    PrepareCopyOfMapButton();
    // The configuration decides which tile set is on the left, so this can differ between groups of players.
    const bool isFirstOnTheRight = data && data->swapTilesPositions;
    const float firstX = isFirstOnTheRight ? rightSideX : leftSideX;
    const float secondX = isFirstOnTheRight ? leftSideX : rightSideX;
    for (std::size_t i = 0; i < choices.size(); ++i) ShowChoice(*choices[i], tileSetIds.at(i), i == 0 ? firstX : secondX);
}

// The map has a button where players can change their tile set at any time. This popup covers that button. To show players where it
// is, OnFadedIn() puts a copy of the button in the same place.
void PopupTileSetSelection::PrepareCopyOfMapButton() {
    tilesFakeButton->GetObject().SetActive(false);   // until OnFadedIn()
    const auto& mapButton = InterfaceTileSetUi::GetInstance();
    const bool hasMapButton = mapButton && mapButton->GetObject().IsActive();
    tilesButtonPlace = hasMapButton ? std::optional(mapButton->GetTransform().GetPosition()) : std::nullopt;
    if (hasMapButton) tilesFakeSymbol->SetSprite(mapButton->GetSymbol());
}

// Shows one of the two tile sets between which a new player can choose. `x` is its position in the popup.
void PopupTileSetSelection::ShowChoice(PopupTileSetItem& choice, int tileSetId, float x) {
    const auto* tileSet = GetConfiguration().GetTileSet(tileSetId);
    if (!tileSet) return;
    // The player owns both tile sets from now on, whichever they choose. So they can change their mind later.
    GetPlayer().GetProgress().GetTileSet(tileSet->tileSetId).SetOwned(true);
    choice.LoadTileSetInformation(*tileSet);
    choice.SetCurrentState(TileSetState::Collected);
    choice.GetTransform().SetAnchoredPosition({x, choice.GetTransform().GetAnchoredPosition().y});
}

void PopupTileSetSelection::OnFadedIn() {
    if (!tilesButtonPlace) return;
    tilesFakeButton->SetPosition(*tilesButtonPlace);
    tilesFakeButton->GetObject().SetActive(true);
}

// Called when the player taps one of the two tile sets, which are collections of pictures for the tiles in levels. The pictures may
// have to be downloaded first. If this fails, the popup closes, and the player keeps the tile set that they have had so far.
void PopupTileSetSelection::OnTileSetSelected(int tileSetId) {
    if (isChosen) return;   // ignores further taps during the download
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
    tileSet.GetDataAsync(onLoaded, onFailure);
}

// Called when the pictures of the tile set that the player has chosen are downloaded. The tiles in the player's levels look like
// this from now on.
void PopupTileSetSelection::OnTileSetLoaded(int tileSetId) {
    GetPlayer().GetSettings().SetSelectedTileSetId(tileSetId);
    GetPlayer().GetProgress().GetTileSetEvent().SetSelectedTilesetFirstTime(true);   // so that this popup isn't shown again
    GetPlayer().SyncWithServer();
    AnalyticsDataDispatching::AnalyticsCasualTilesetSelectionData record;
    // The popup only offers the default tile set and one other, which analytics calls "Fruity".
    record.SetTilesetSelected(tileSetId == ContentContainer::defaultTileSetId ? "Classic" : "Fruity");
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireCasualTilesetSelected(record);
    ClosePopup();
}

}  // namespace Corvex::Zuzivaz
