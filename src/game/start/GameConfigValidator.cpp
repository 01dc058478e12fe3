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

bool GameConfigValidator::HasNews() const {
    switch (DataFramework::Get<GameConfigLoader>()->GetStatus()) {
        case VersionStatus::Running:
        case VersionStatus::NotLiveYet: return false;
        case VersionStatus::RunningButNewVersionAvailable: return !hasRecommendedUpdate;
        case VersionStatus::Deprecated: return true;
        case VersionStatus::Maintenance: return Engine::Platform::IsNetworkReachable();   // the game can be played offline
    }
    return false;
}

void GameConfigValidator::CheckUpdate() {
    if (!HasNews()) return;
    PopupManager& popups = PopupManager::GetInstance();
    if (popups.GetLevelMap()) {
        popups.EnqueueUiBlockingCommands(ShowOnFreeMap(), "GameConfigValidator");
    } else {
        Show();
    }
}

CommandLibrary::CommandEnumerator GameConfigValidator::ShowOnFreeMap() {
    if (HasNews()) Show();   // the maintenance may have ended while this command was waiting
    co_return;
}

void GameConfigValidator::Show() {
    PopupManager& popups = PopupManager::GetInstance();
    const VersionStatus status = DataFramework::Get<GameConfigLoader>()->GetStatus();
    if (status == VersionStatus::Maintenance) {
        popups.ShowPU<PopupMaintenance>(OpenFlags::IsUnclearable);
        return;
    }
    const bool isMandatory = status == VersionStatus::Deprecated;
    popups.ShowPU<PopupVersionUpdate>(isMandatory ? OpenFlags::IsUnclearable : OpenFlags::None, VersionUpdateData(status));
    if (!isMandatory) hasRecommendedUpdate = true;
}

}  // namespace Corvex
