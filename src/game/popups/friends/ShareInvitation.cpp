#include "game/popups/friends/ShareInvitation.h"

#include "engine/platform/Platform.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Zuzivaz {

void ShareInvitation() {
    Engine::Platform::SetClipboard(
        Translate("share_invitation", DataFramework::Get<GameConfigBehaviour>()->GetGameParameters().GetRateMeLink()));
    Popup::PopupManager::GetInstance().ShowToast(Translate("share_copied"));
}

}  // namespace Corvex::Zuzivaz
