#include "game/accounts/UserDataFacebookValidator.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/state/storage/AccountLinks.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

using Popup::PopupManager;
using Zuzivaz::ErrorType;

REGISTER_COMPONENT(UserDataFacebookValidator)

namespace {

// Returns the message for a login that the game's server has rejected. There are messages for Facebook and for Google Play. Both
// have a special one for logins that already belong to another player's account.
ErrorType FindReason(const SocialAccountErrorEventArgs& e) {
    // The server then says: "This login belongs to another cognito identity".
    const bool belongsToOtherAccount = e.errorMessage.find("cognito") != e.errorMessage.npos;
    if (e.thirdPartyLoginType == ThirdPartyLoginTypes::Facebook) {
        return belongsToOtherAccount ? ErrorType::FacebookConflictGooglePlayAccountError : ErrorType::FacebookAccountError;
    }
    if (e.thirdPartyLoginType == ThirdPartyLoginTypes::PlayService) {
        return belongsToOtherAccount ? ErrorType::GooglePlayConflictFacebookAccountError : ErrorType::GooglePlayAccountError;
    }
    return ErrorType::Unknown;
}

}  // namespace

void UserDataFacebookValidator::OnCreate() {
    GetPlayer().GetAccountLinks().socialAccountErrorOccured.Add(
        this, &UserDataFacebookValidator::OnSocialAccountError);
}

// Called when the game's server has returned an error for a login, for example with Facebook. Tells the player about it if they
// can't use this login for their account.
void UserDataFacebookValidator::OnSocialAccountError(const SocialAccountErrorEventArgs& e) {
    const bool isLoginUnusable = e.errorType == AccountLinks::accountError;
    if (!isLoginUnusable) return;   // there was another problem
    const ErrorType error = FindReason(e);
    PopupManager& popups = PopupManager::GetInstance();
    const bool isPlayerWaiting = e.isAwaited;
    if (isPlayerWaiting) {
        popups.ShowErrorPopup(error);
    } else {   // the game has sent the login in the background, so the message waits until the player isn't busy
        Zuzivaz::MessageData message;
        message.errorType = error;
        CommandLibrary::Commands::RunOn(popups.ShowWhenFree<Zuzivaz::PopupMessage>(message), popups);
    }
}

}  // namespace Corvex
