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

CommandEnumerator AutoPopupManager::AutoPopupCommands(AutoPopupLogic::AutoPopupStartCondition moment) {
    const bool isFree = !FTUEManager::GetInstance()->IsRunning() && Engine::Platform::IsNetworkReachable();
    if (!isFree) co_return;
    const auto duePopups = DataFramework::Get<AutoPopupLogic>()->GetAutoPopups(moment);
    for (const auto& due : duePopups) co_yield ShowPopup(due);
}

// Opens the popup. Its cooldown starts when the player closes it, or at once if the platform shows its own popup instead.
CommandEnumerator AutoPopupManager::ShowPopup(AutoPopupLogic::Popup due) {
    const auto popup = PopupManager::GetInstance().GetAutoPopup(due.name);
    if (!popup) co_return;
    Zuzivaz::PopupDataBase data;
    data.data = due.data;
    const auto count = [name = due.name] { DataFramework::Get<AutoPopupLogic>()->IncreasePopupCooldown(name); };
    if (const ErrorType answer = popup->CheckOpenConditions(data); answer != ErrorType::None) {
        if (answer == ErrorType::NativePUUsed) count();
        co_return popup->Hide();
    }
    data.onSeen = count;
    const OpenFlags flags = OpenFlags::IsAutoPu;
    co_yield PopupManager::GetInstance().ShowIfFree(popup, data,
                                                    due.name == "SpecialOffer" ? flags | OpenFlags::ShowBGRays : flags);
}

}  // namespace Corvex
