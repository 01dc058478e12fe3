#include "game/accounts/settings/AccountDeletion.h"

#include <memory>
#include <optional>
#include <string>

#include "engine/core/Clock.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/World.h"
#include "game/backend/ErrorCodes.h"
#include "game/device/LocalNotificationHandler.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"
#include "game/logins/GoogleSignInHelper.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/support/HelpshiftBehaviour.h"
#include "game/state/storage/AccountLinks.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

using Popup::OpenFlags;
using Popup::PopupManager;
using Zuzivaz::DeleteAccountData;
using Zuzivaz::PopupDeleteAccount;

namespace {

constexpr const char* confirmedKey = "accountDeletionConfirmed";
constexpr double signInTimeout = 60;   // seconds
constexpr int maxTries = 3;
constexpr double pauseBetweenTries = 3;   // seconds

// The result of a callback. The optional is empty until the callback is called, and is shared with it.
template <class T>
using PendingResult = std::shared_ptr<std::optional<T>>;

template <class T>
PendingResult<T> MakePendingResult() {
    return std::make_shared<std::optional<T>>();
}

// Unlinks all logins, such as Google and Facebook, from the player's account. Tries it several times, because the server may not
// answer. Then sets `isUnlinked`, which is false if all attempts have failed.
Engine::Routine UnlinkLogins(PendingResult<bool> isUnlinked) {
    for (int tries = 0; tries < maxTries; ++tries) {
        if (tries > 0) co_await Engine::RealSeconds{pauseBetweenTries};
        const auto hasSucceeded = MakePendingResult<bool>();
        GetPlayer().GetAccountLinks().DeleteAllLinkedAccounts([hasSucceeded] { *hasSucceeded = true; },
                                                              [hasSucceeded](const std::string&) { *hasSucceeded = false; });
        co_await Engine::Until{[hasSucceeded] { return hasSucceeded->has_value(); }};
        if (hasSucceeded->value()) {
            *isUnlinked = true;
            co_return;
        }
    }
    *isUnlinked = false;
}

// Separates this device from the deleted account, and says goodbye to the player, who can only close the game now.
void ForgetAccount() {
    GetPlayer().GetCloudSync().ClearIdentityAndStopSyncing();
    DataFramework::Get<LNS::LocalNotificationHandler>()->SetAllowed(false);   // the phone no longer reminds the player of the game
    PopupManager::GetInstance().ShowPopup<PopupDeleteAccount>(OpenFlags::IsUnclearable, AccountDeletion::GetFarewell());
}

// Called when the player has confirmed the deletion of their account. Unlinks their logins, such as Google and Facebook, so that
// they no longer lead to this account. Then this device forgets the account.
Engine::Routine FinishDeletion() {
    // The backend may need some time. If the player closes the game before it has answered, Resume() calls this function again.
    Engine::Preferences::SetNumber(confirmedKey, 1);
    const auto onLogoutFailed = [] { PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::facebookIsUnreachable); };
    DataFramework::Get<FBHandler>()->Logout(onLogoutFailed);
    const auto isUnlinked = MakePendingResult<bool>();
    {
        const CommandLibrary::Token spinner = PopupManager::GetInstance().ShowSpinner();   // until the end of this block
        co_await UnlinkLogins(isUnlinked);
    }
    if (isUnlinked->value()) {
        ForgetAccount();   // also deletes the preferences
    } else {
        Engine::Preferences::Delete(confirmedKey);
        Zuzivaz::ShowError(Translate("pu_delete_account_failed"));
    }
}

// Called when the player has asked for the deletion of their account. They keep it if they don't sign in, or don't confirm the
// deletion. Once they have confirmed it, the support team deletes the account, even if unlinking the logins fails here.
Engine::Routine DeleteAccount() {
    // The player must sign in with Google again, to prove that it is their account.
    const auto signIn = MakePendingResult<SignInResult>();
    DataFramework::Get<GoogleSignInHelper>()->Confirm([signIn](SignInResult result) { *signIn = result; });
    const double deadline = Engine::Clock::GetUnscaledTime() + signInTimeout;
    co_await Engine::Until{[=] { return signIn->has_value() || Engine::Clock::GetUnscaledTime() >= deadline; }};
    const SignInResult signInResult = signIn->value_or(SignInResult::Error);   // no result in time counts as an error
    if (signInResult == SignInResult::Cancelled) co_return;
    if (signInResult != SignInResult::Success) {
        Zuzivaz::ShowError(Translate("pu_settings_google_login_failed"));
        co_return;
    }

    // The player must also confirm the deletion in a chat with the support team, which deletes their data on the server.
    const auto isConfirmed = MakePendingResult<bool>();
    DataFramework::Get<HelpshiftBehaviour>()->ShowDeleteAccountConversation([isConfirmed] { *isConfirmed = true; },
                                                                            [isConfirmed] { *isConfirmed = false; });
    co_await Engine::Until{[isConfirmed] { return isConfirmed->has_value(); }};
    if (isConfirmed->value()) co_await FinishDeletion();
}

// Before an account is deleted, the player must confirm several texts, each with a checkbox and the green button. Returns the step
// for one of them, and the caller adds the text. The red button cancels the deletion.
DeleteAccountData MakeStep(const char* greenButtonKey) {
    DeleteAccountData step;
    step.headerText = Translate("pu_settings_delete_account_button");
    step.greenButtonText = Translate(greenButtonKey);
    step.redButtonText = Translate("pu_delete_account_exit");
    step.redButtonAction = [] {};   // does nothing, but the button is hidden without an action
    step.withConfirmation = true;
    return step;
}

}  // namespace

// Returns what the player must confirm in a popup before the deletion of their account starts: what they lose, how the deletion
// works, and that they are sure.
DeleteAccountData AccountDeletion::GetSteps() {
    DeleteAccountData whatIsLost = MakeStep("pu_delete_account_next");
    DeleteAccountData howItWorks = MakeStep("pu_delete_account_next");
    DeleteAccountData lastQuestion = MakeStep("button_yes");
    whatIsLost.messageText = Translate("pu_delete_account_dialog_1");
    howItWorks.longMessageText = Translate("pu_delete_account_dialog_2_android");
    lastQuestion.messageText = Translate("pu_delete_account_dialog_3");
    lastQuestion.greenButtonAction = [] { DataFramework::GetInstance()->StartRoutine(DeleteAccount()); };
    whatIsLost.nextSteps = {howItWorks, lastQuestion};
    return whatIsLost;
}

// Returns the last text, after the account was deleted. The player can only close the game then.
DeleteAccountData AccountDeletion::GetFarewell() {
    DeleteAccountData farewell;
    farewell.headerText = Translate("pu_settings_delete_account_button");
    farewell.messageText = Translate("pu_delete_account_uninstall_game");
    farewell.greenButtonText = Translate("pu_delete_account_close_game");
    farewell.greenButtonAction = [] { Engine::World::Get().Quit(); };
    farewell.unclosable = true;
    return farewell;
}

void AccountDeletion::Resume() {
    if (Engine::Preferences::Has(confirmedKey)) DataFramework::GetInstance()->StartRoutine(FinishDeletion());
}

void AccountDeletion::Ask() { PopupManager::GetInstance().ShowPopup<PopupDeleteAccount>(OpenFlags::None, GetSteps()); }

}  // namespace Corvex
