#include "game/popups/framework/AutoPopupManager.h"

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using Popup::OpenFlags;
using Popup::PopupManager;
using Zuzivaz::ErrorType;

REGISTER_COMPONENT(AutoPopupManager)

// Shows the popups that are due on this occasion, such as "Do you like the game?" after a win. None of them opens during a tutorial
// or without an internet connection.
CommandEnumerator AutoPopupManager::AutoPopupCommands(AutoPopupLogic::AutoPopupStartCondition occasion) {
    const bool isTutorialRunning = FTUEManager::GetInstance()->IsRunning();
    if (isTutorialRunning || !Engine::Platform::IsNetworkReachable()) co_return;
    const auto duePopups = DataFramework::Get<AutoPopupLogic>()->GetAutoPopups(occasion);
    for (const auto& duePopup : duePopups) co_yield ShowPopup(duePopup);
}

// Opens a popup that the player hasn't asked for, for example after a won level, and ends when they have closed it. If the player
// is busy, the popup doesn't open.
CommandEnumerator AutoPopupManager::ShowPopup(AutoPopupLogic::Popup configured) {
    const auto popup = PopupManager::GetInstance().GetAutoPopup(configured.name);
    if (!popup) co_return;   // the configuration contains a name that the game doesn't know
    Zuzivaz::PopupDataBase data;
    data.data = configured.data;
    // For some levels or minutes, the popup then doesn't open by itself again.
    const auto startCooldown = [name = configured.name] { DataFramework::Get<AutoPopupLogic>()->IncreasePopupCooldown(name); };
    // A popup can refuse to open, for example because it has nothing to show.
    if (const ErrorType refusal = popup->CheckOpenConditions(data); refusal != ErrorType::None) {
        const bool hasPhoneShownItsOwnPopup = refusal == ErrorType::NativePUUsed;   // instead of ours
        if (hasPhoneShownItsOwnPopup) startCooldown();
        co_return popup->ReturnToPool();   // GetAutoPopup() has taken it from the pool
    }
    data.onSeen = startCooldown;   // called when the player closes the popup
    OpenFlags flags = OpenFlags::IsAutoPu;
    if (configured.name == "SpecialOffer") flags = flags | OpenFlags::ShowBGRays;   // rays of light behind the popup
    co_yield PopupManager::GetInstance().ShowIfFree(popup, data, flags);
}

}  // namespace Corvex
