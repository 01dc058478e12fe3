#include "game/start/GameConfigValidator.h"

#include "engine/scene/ComponentTypes.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMaintenance.h"
#include "game/popups/messages/PopupVersionUpdate.h"

namespace Corvex {

using Popup::OpenFlags;
using Popup::PopupManager;
using namespace Zuzivaz;

REGISTER_COMPONENT(GameConfigValidator)

void GameConfigValidator::OnStart() {
    DataFramework::Get<GameConfigLoader>()->versionCheckFinished.Add(this, &GameConfigValidator::CheckUpdate);
    CheckUpdate();
}

void GameConfigValidator::CheckUpdate() {
    using enum GameConfigLoader::VersionStatus;
    const auto status = DataFramework::Get<GameConfigLoader>()->GetStatus();
    if (status == Running || status == NotLiveYet) return;
    PopupManager& popups = PopupManager::GetInstance();
    const VersionUpdateData data(status);
    if (status == Maintenance) {
        popups.ShowPU<PopupMaintenance>(OpenFlags::IsUnclearable);
    } else if (status == Deprecated) {
        popups.ShowPU<PopupVersionUpdate>(OpenFlags::IsUnclearable, data);
    } else if (popups.GetLevelMap()) {
        popups.EnqueueUiBlockingCommands(popups.ShowWhenFree<PopupVersionUpdate>(data));
    } else {
        popups.ShowPU<PopupVersionUpdate>(OpenFlags::None, data);   // on the title
    }
    GetObject().DestroyComponent(*this);
}

}  // namespace Corvex
