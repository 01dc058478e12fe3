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

void UserDataFacebookValidator::OnCreate() {
    GetPlayer().GetAccountLinks().socialAccountErrorOccured.Add(
        this, &UserDataFacebookValidator::OnSocialAccountError);
}

// Tells the player why the server hasn't accepted their login. If the game has sent the login in the background (`isAwaited` is
// false), the message waits until the player isn't busy.
void UserDataFacebookValidator::OnSocialAccountError(const SocialAccountErrorEventArgs& e) {
    if (e.errorType != AccountLinks::accountError) return;   // only reports logins that can't be used for this account
    // The backend then says: "This login belongs to another cognito identity".
    const bool belongsToOtherAccount = e.errorMessage.find("cognito") != e.errorMessage.npos;
    ErrorType error = ErrorType::Unknown;
    if (e.thirdPartyLoginType == ThirdPartyLoginTypes::Facebook) {
        error = belongsToOtherAccount ? ErrorType::FacebookConflictGooglePlayAccountError : ErrorType::FacebookAccountError;
    } else if (e.thirdPartyLoginType == ThirdPartyLoginTypes::PlayService) {
        error = belongsToOtherAccount ? ErrorType::GooglePlayConflictFacebookAccountError : ErrorType::GooglePlayAccountError;
    }
    PopupManager& popups = PopupManager::GetInstance();
    if (e.isAwaited) {
        popups.ShowErrorPopup(error);
    } else {
        Zuzivaz::MessageData message;
        message.errorType = error;
        CommandLibrary::Commands::RunOn(popups.ShowWhenFree<Zuzivaz::PopupMessage>(message), popups);
    }
}

}  // namespace Corvex
