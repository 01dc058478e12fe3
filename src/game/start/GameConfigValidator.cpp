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

// Tells the player that the game is under maintenance, or that there is a newer version.
void GameConfigValidator::Show() {
    const VersionStatus status = DataFramework::Get<GameConfigLoader>()->GetStatus();
    if (status == VersionStatus::Maintenance) {
        ShowMaintenance();
    } else {
        ShowNewVersion(status);
    }
}

// Tells the player that the game is under maintenance. No other popup can open at the same time. So when this one has closed,
// checks whether there is also a newer version of the game.
void GameConfigValidator::ShowMaintenance() {
    PopupDataBase data;
    data.onClose = [self = Engine::Handle(this), loader = DataFramework::Get<GameConfigLoader>()] {
        const bool isGameQuitting = !self || !loader;   // both objects are being destroyed
        if (!isGameQuitting) self->CheckUpdate();
    };
    PopupManager::GetInstance().ShowPopup<PopupMaintenance>(OpenFlags::IsUnclearable, data);
}

// Tells the player that there is a newer version of the game. If the old version can't be played any more, they can't close this
// popup. Otherwise the update is only recommended once.
void GameConfigValidator::ShowNewVersion(VersionStatus status) {
    PopupManager& popups = PopupManager::GetInstance();
    VersionUpdateData data(status);
    if (status == VersionStatus::Deprecated) {
        popups.ShowPopup<PopupVersionUpdate>(OpenFlags::IsUnclearable, data);
        return;
    }
    wasUpdateRecommended = true;
    data.onUnopenable = [this] { wasUpdateRecommended = false; };   // the player hasn't seen the popup, so it can open later
    popups.ShowPopup<PopupVersionUpdate>(OpenFlags::None, data);
}

}  // namespace Corvex
