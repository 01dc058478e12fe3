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

// The server tells the game whether this version can still be played. Returns true if the player must see a popup about that.
bool GameConfigValidator::IsPopupDue() const {
    switch (DataFramework::Get<GameConfigLoader>()->GetStatus()) {
        case VersionStatus::Running:
        case VersionStatus::NotLiveYet: return false;   // this version can be played
        case VersionStatus::RunningButNewVersionAvailable: return !wasUpdateRecommended;   // recommends the new version once
        case VersionStatus::Deprecated: return true;   // the player must install the new version
        case VersionStatus::Maintenance: return Engine::Platform::IsNetworkReachable();   // doesn't matter to players offline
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

// Tells the player that the game's server is under maintenance. The popup closes by itself when the maintenance is over, or when
// the phone is offline.
void GameConfigValidator::ShowMaintenance() {
    PopupDataBase data;
    // While this popup is open, no other popup can open, not even for a new version of the game. So check for that afterwards.
    data.onClose = [self = Engine::Handle(this), loader = DataFramework::Get<GameConfigLoader>()] {
        const bool isGameQuitting = !self || !loader;   // the popup also closes then
        if (!isGameQuitting) self->CheckUpdate();
    };
    constexpr auto blocksOtherPopups = OpenFlags::IsUnclearable;
    PopupManager::GetInstance().ShowPopup<PopupMaintenance>(blocksOtherPopups, data);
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
