#include "game/popups/friends/LogInWithFacebook.h"

#include "game/backend/ErrorCodes.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

void LogInWithFacebook(std::function<void()> onLoggedIn) {
    const auto onNetworkError = [] {
        Popup::PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::facebookIsUnreachable);
    };
    const auto onOtherFailure = [] {};   // for example if the player cancels the login
    DataFramework::Get<FBHandler>()->Login(std::move(onLoggedIn), onNetworkError, onOtherFailure);
}

}  // namespace Corvex
