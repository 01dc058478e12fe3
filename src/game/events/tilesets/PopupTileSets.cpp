#include "game/events/tilesets/PopupTileSets.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/ErrorCodes.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/RuntimeAddressables.h"
#include "game/events/tilesets/TileSetEvents.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;

REGISTER_COMPONENT(PopupTileSets)

void PopupTileSets::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, itemTemplate, eventRect, ownedRect, eventLabel, moreComingSoonMessage, lockImage, levelUnlockText);
}

void PopupTileSets::OnCreate() {
    PopupBase::OnCreate();
    DataFramework::Get<TileSetEvents>()->tileSetEventsUpdated.Add(this, &PopupTileSets::UpdateTileSets);
}
void PopupTileSets::OnDestroy() {
    const auto events = DataFramework::Find<TileSetEvents>();
    if (events) events->tileSetEventsUpdated.Remove(this, &PopupTileSets::UpdateTileSets);
}

// Shows all tile sets. New players see their own ones, and at which level they can start to collect more.
void PopupTileSets::UpdatePopup(const PopupData& newData) {
    CreateCards();
    const int firstLevelNumber = GetConfiguration().ui.tileSetEvent.minLevel + 1;   // minLevel counts from 0
    const bool isLocked = !TileSetEvents::IsMinTileSetsEventLevelReached();
    levelUnlockText->GetObject().SetActive(isLocked);
    levelUnlockText->SetText(Translate("pu_casualTileset_unlockText", firstLevelNumber));
    lockImage->SetActive(isLocked);
    eventRect->GetObject().SetActive(!isLocked);
    selectedTileSetId = GetPlayer().GetSettings().GetSelectedTileSetId();
    UpdateTileSets();
}

void PopupTileSets::OnEnable() {
    PopupBase::OnEnable();
    DataFramework::Get<AddressableManager>()->AddAddressesRegister(*this);
}

// Called when the popup closes. The game only starts to download and use the selected tile set now. So players who have tapped
// several tile sets only download the last one.
void PopupTileSets::OnDisable() {
    const bool isGameQuitting = !DataFramework::IsNotNull();   // the objects that are used below no longer exist then
    if (!isGameQuitting) {
        // While the popup was open, this registration has kept the pictures of all tile sets in memory.
        DataFramework::Get<AddressableManager>()->RemoveAddressesRegister(*this);
        const bool hasSelectedAnother = selectedTileSetId != GetPlayer().GetSettings().GetSelectedTileSetId();
        if (hasSelectedAnother) LoadAndSelect(selectedTileSetId);
    }
    PopupBase::OnDisable();
}

// Keeps the pictures on the cards in memory while this popup is open.
std::set<std::string> PopupTileSets::GetDynamicAddressesToStay() const {
    std::set<std::string> addresses;
    for (const auto& [id, item] : shownTileSetItems) {
        const std::string name = GetConfiguration().GetTileSetName(id);
        if (!name.empty()) addresses.insert(TileSetAddressable(name).GetTileSetIconSpriteAddress());
    }
    return addresses;
}

// --- The cards of the tile sets

// Creates a card for each tile set. Removes the cards of tile sets that are no longer in the configuration.
void PopupTileSets::CreateCards() {
    const auto released = GetConfiguration().GetTileSets(/*releasedContentOnly=*/true);
    std::erase_if(shownTileSetItems, [&](const auto& shown) {
        const bool isGone = std::ranges::find(released, shown.first, &ContentContainer::TileSet::tileSetId) == released.end();
        if (isGone) shown.second->GetObject().Destroy();
        return isGone;
    });
    for (const auto* tileSet : released) {
        auto& item = shownTileSetItems[tileSet->tileSetId];
        if (!item) {
            item = Engine::SceneObject::Instantiate(itemTemplate, eventRect.Get());
            item->click.Add(this, &PopupTileSets::OnTileSetItemClick);
        }
        item->LoadTileSetInformation(*tileSet);
    }
    PopupManager::GetInstance().UpdateLayers();   // required after adding objects to an open popup
}

// Sorts the cards into two groups: tile sets that the player owns, and tile sets that they can still get. The selected one comes
// first.
void PopupTileSets::UpdateTileSets() {
    bool isAllOwned = true;
    for (const auto& [id, item] : shownTileSetItems) {
        const auto* tileSet = GetConfiguration().GetTileSet(id);
        if (!tileSet) continue;
        const TileSetState state = id == selectedTileSetId ? TileSetState::Selected : GetTileSetState(*tileSet);
        const bool isOwned = state == TileSetState::Selected || state == TileSetState::Collected;
        Engine::Transform& parent = isOwned ? *ownedRect : *eventRect;
        if (item->GetTransform().GetParent() != &parent) item->GetTransform().SetParent(&parent, /*keepWorldPlace=*/false);
        item->SetCurrentState(state);
        item->ShowProgress();
        isAllOwned &= isOwned;
    }
    const auto selected = shownTileSetItems.find(selectedTileSetId);
    if (selected != shownTileSetItems.end()) selected->second->GetTransform().SetSiblingIndex(0);
    eventLabel->SetActive(!isAllOwned);
    moreComingSoonMessage->SetActive(isAllOwned);
}

TileSetState PopupTileSets::GetTileSetState(const ContentContainer::TileSet& tileSet) {
    if (GetPlayer().GetProgress().HasTileSet(tileSet.tileSetId)) return TileSetState::Collected;
    const bool isObtainable = !tileSet.eventData || tileSet.eventData->obtainable;
    return tileSet.IsInsideDateRange() && isObtainable ? TileSetState::Collecting : TileSetState::Locked;
}

// Marks the card of the tile set that the player has tapped. The selection takes effect when the popup closes.
void PopupTileSets::SetSelectedTileSetId(int id) {
    const auto previous = shownTileSetItems.find(selectedTileSetId);
    if (previous != shownTileSetItems.end()) previous->second->SetCurrentState(TileSetState::Collected);
    selectedTileSetId = id;
    shownTileSetItems.at(id)->SetCurrentState(TileSetState::Selected);
}

// Selects the tile set if the player owns it. Otherwise, a message says how they can get it, or that it is locked.
void PopupTileSets::OnTileSetItemClick(int id) {
    const PopupTileSetItem& item = *shownTileSetItems.at(id);
    if (item.IsClaimed()) return SetSelectedTileSetId(id);
    const bool isCollecting = item.GetCurrentState() == TileSetState::Collecting;
    PopupManager::GetInstance().ShowToast(Translate(isCollecting ? "pu_tilesets_playOnEventPage" : "pu_tilesets_locked"));
}

// --- Selecting a tile set

// Uses the tile set in the player's levels from now on. If it must be downloaded and this fails, asks the player whether to try
// again, but only once.
void PopupTileSets::LoadAndSelect(int id, bool isFirstTry) {
    const auto select = [id](const auto&) {
        GetPlayer().GetSettings().SetSelectedTileSetId(id);
        GetPlayer().SyncWithServer();
    };
    const auto explainFailure = [=] {
        if (isFirstTry) {
            Ask("pu_downloadRequired_header", "pu_downloadRequired_tileset_body", [id](bool isYes) {
                if (isYes) LoadAndSelect(id, /*isFirstTry=*/false);
            });
        } else {
            PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::addressableDownloadFailed);
        }
    };
    // A download can take half a minute until it fails, and the player may be in a level by then.
    const auto onFailure = [=] { PopupManager::GetInstance().ShowOutsideLevels(explainFailure); };
    const RuntimeTileSetAddressable tileSet(GetConfiguration().GetTileSetName(id));
    tileSet.GetDataAsync(select, onFailure);
}

}  // namespace Corvex::Zuzivaz
