#include "game/events/tilesets/InterfaceTileSetUi.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/RuntimeAddressables.h"
#include "game/events/tilesets/PopupTileSets.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/TileSetEventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(InterfaceTileSetUi)

namespace {

TileSetEventSetting& GetEvent() { return GetPlayer().GetProgress().GetTileSetEvent(); }

}  // namespace

void InterfaceTileSetUi::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, button, newTileSetNotification, tileSetButtonSymbol);
}

// This is the menu's button for tile sets, which are pictures for the tiles in levels. It shows the tile set that the player has
// selected, and a dot if they have got a new one.
void InterfaceTileSetUi::OnStart() {
    button->clicked.Add(this, &InterfaceTileSetUi::OnPressed);
    GetEvent().NewTileSetUnlockedChanged().Add(*this, [this](const Setting<>&) { UpdateNotification(); });
    GetPlayer().GetSettings().SelectedTileSetIdChanged().Add(*this, [this](const Setting<>&) { UpdateIcon(); });
    UpdateNotification();
    UpdateIcon();
}

void InterfaceTileSetUi::UpdateNotification() { newTileSetNotification->SetActive(GetEvent().GetNewTileSetUnlocked()); }

// Shows a picture of the tile set that the player has selected for their levels.
void InterfaceTileSetUi::UpdateIcon() {
    const std::string name = GetConfiguration().GetChosenTileSetName();
    if (name.empty()) return;
    const auto show = [symbol = tileSetButtonSymbol](const Engine::SpriteRef& icon) {
        if (symbol) symbol->SetSprite(icon);
    };
    RuntimeTileSetAddressable(name).GetIconAsync(show, /*errorCallback=*/{}, /*retryCount=*/3);
}

void InterfaceTileSetUi::OnPressed() {
    GetEvent().SetNewTileSetUnlocked(false);
    GetPlayer().SyncWithServer();
    Popup::PopupManager::GetInstance().ShowPopup<PopupTileSets>();
}

}  // namespace Corvex::Zuzivaz
