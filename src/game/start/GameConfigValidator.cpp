#include "game/start/GameConfigValidator.h"

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMaintenance.h"
#include "game/popups/messages/PopupVersionUpdate.h"

namespace Corvex {

using Popup::OpenFlags;
using Popup::PopupManager;
using namespace Zuzivaz;
using VersionStatus = GameConfigLoader::VersionStatus;

REGISTER_COMPONENT(GameConfigValidator)

void GameConfigValidator::OnStart() {
    DataFramework::Get<GameConfigLoader>()->versionCheckFinished.Add(this, &GameConfigValidator::CheckUpdate);
    CheckUpdate();
}

// During maintenance, the game can only be played offline: PopupMaintenance closes when the device goes offline. When the device is
// online again, this function asks the backend whether the maintenance has ended. CheckUpdate() gets the answer.
void GameConfigValidator::OnUpdate() {
    const auto loader = DataFramework::Get<GameConfigLoader>();
    if (loader->GetStatus() != VersionStatus::Maintenance) return;
    const bool wasOnline = isOnline;
    isOnline = Engine::Platform::IsNetworkReachable();
    if (isOnline && !wasOnline) loader->TryToGetConfiguration();
}

// Returns true if the player must be told about maintenance or a newer version of the game.
bool GameConfigValidator::IsPopupDue() const {
    switch (DataFramework::Get<GameConfigLoader>()->GetStatus()) {
        case VersionStatus::Running:
        case VersionStatus::NotLiveYet: return false;
        case VersionStatus::RunningButNewVersionAvailable: return !wasUpdateRecommended;
        case VersionStatus::Deprecated: return true;   // the game can't be played without the update
        case VersionStatus::Maintenance: return Engine::Platform::IsNetworkReachable();   // the game can be played offline
    }
    return false;
}

// Called when the backend has told whether this version of the game can still be played. Tells the player at once on the title
// screen. On the map, waits until they aren't busy.
void GameConfigValidator::CheckUpdate() {
    if (!IsPopupDue()) return;
    PopupManager& popups = PopupManager::GetInstance();
    if (popups.GetLevelMap()) {
        popups.EnqueueUiBlockingCommands(ShowOnFreeMap(), "GameConfigValidator");
    } else {
        Show();
    }
}

CommandLibrary::CommandEnumerator GameConfigValidator::ShowOnFreeMap() {
    if (IsPopupDue()) Show();   // the maintenance may have ended while this command was waiting
    co_return;
}

// Tells the player that the game is under maintenance, or that there is a newer version. They can only close the popup if they can
// continue to play without the update.
void GameConfigValidator::Show() {
    PopupManager& popups = PopupManager::GetInstance();
    const auto loader = DataFramework::Get<GameConfigLoader>();
    const VersionStatus status = loader->GetStatus();
    if (status == VersionStatus::Maintenance) {
        // No other popup can open until this one has closed, so check again then: the maintenance may have brought an update.
        PopupDataBase data;
        data.onClose = [self = Engine::Handle(this), loader] {
            if (self && loader) self->CheckUpdate();   // the loader is null if the game is quitting
        };
        popups.ShowPopup<PopupMaintenance>(OpenFlags::IsUnclearable, data);
        return;
    }
    const bool isMandatory = status == VersionStatus::Deprecated;
    VersionUpdateData data(status);
    if (!isMandatory) {
        wasUpdateRecommended = true;
        data.onUnopenable = [this] { wasUpdateRecommended = false; };   // called by ShowPopup() if PopupMaintenance is still open
    }
    popups.ShowPopup<PopupVersionUpdate>(isMandatory ? OpenFlags::IsUnclearable : OpenFlags::None, data);
}

}  // namespace Corvex
