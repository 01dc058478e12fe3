#include "game/popups/friends/LogInWithFacebook.h"

#include "game/backend/ErrorCodes.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

void LogInWithFacebook(std::function<void()> onLoggedIn) {
    const auto tellNetworkError = [] {
        Popup::PopupManager::GetInstance().ShowServerUnreachablePU(ErrorCodes::facebookIsUnreacheable);
    };
    DataFramework::Get<FBHandler>()->Login(std::move(onLoggedIn), tellNetworkError, [] {});
}

}  // namespace Corvex
