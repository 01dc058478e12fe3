#include "game/accounts/settings/AccountDeletion.h"

#include <memory>
#include <optional>
#include <string>

#include "engine/core/Clock.h"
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

constexpr double signInTimeout = 60;   // seconds
constexpr int maxTries = 3;
constexpr double pauseBetweenTries = 3;   // seconds

template <class T>
using Later = std::shared_ptr<std::optional<T>>;

template <class T>
Later<T> Expect() {
    return std::make_shared<std::optional<T>>();
}

Engine::Routine Unlink(Later<bool> isDone) {
    for (int tries = 0; tries < maxTries; ++tries) {
        if (tries > 0) co_await Engine::RealSeconds{pauseBetweenTries};
        const auto answer = Expect<bool>();
        GetPlayer().GetAccountLinks().DeleteAllLinkedAccounts(
            [answer] { *answer = true; }, [answer](const std::string&) { *answer = false; });
        co_await Engine::Until{[answer] { return answer->has_value(); }};
        *isDone = *answer;
        if (**isDone) co_return;
    }
}

Engine::Routine Delete() {
    const auto google = Expect<SignInResult>();
    DataFramework::Get<GoogleSignInHelper>()->Confirm([google](SignInResult result) { *google = result; });
    const double deadline = Engine::Clock::GetUnscaledTime() + signInTimeout;
    co_await Engine::Until{[=] { return google->has_value() || Engine::Clock::GetUnscaledTime() >= deadline; }};
    if (*google == SignInResult::Cancelled) co_return;
    if (*google != SignInResult::Success) {
        Zuzivaz::ShowError(Translate("pu_settings_google_login_failed"));
        co_return;
    }

    const auto isTold = Expect<bool>();
    DataFramework::Get<HelpshiftBehaviour>()->ShowDeleteAccountConversation([isTold] { *isTold = true; },
                                                                            [isTold] { *isTold = false; });
    co_await Engine::Until{[isTold] { return isTold->has_value(); }};
    if (!**isTold) co_return;

    DataFramework::Get<FBHandler>()->Logout(
        [] { PopupManager::GetInstance().ShowServerUnreachablePU(ErrorCodes::facebookIsUnreacheable); });
    const auto isUnlinked = Expect<bool>();
    {
        // Prevents the player from continuing to play.
        const CommandLibrary::Token waiting = PopupManager::GetInstance().ShowSpinner();
        co_await Unlink(isUnlinked);
    }
    if (!**isUnlinked) {
        Zuzivaz::ShowError(Translate("pu_delete_account_failed"));
        co_return;
    }
    GetPlayer().GetCloudSync().ClearIdentityAndStopSyncing();
    DataFramework::Get<LNS::LocalNotificationHandler>()->SetAllowed(false);   // turns off all reminders
    PopupManager::GetInstance().ShowPU<PopupDeleteAccount>(OpenFlags::IsUnclearable, AccountDeletion::GetFarewell());
}

DeleteAccountData MakeStep(const char* greenButton) {
    DeleteAccountData step;
    step.headerText = Translate("pu_settings_delete_account_button");
    step.greenButtonText = Translate(greenButton);
    step.redButtonText = Translate("pu_delete_account_exit");
    step.redButtonAction = [] {};
    step.withConfirmation = true;
    return step;
}

}  // namespace

DeleteAccountData AccountDeletion::GetSteps() {
    DeleteAccountData first = MakeStep("pu_delete_account_next"), second = first, third = MakeStep("button_yes");
    first.messageText = Translate("pu_delete_account_dialog_1");
    second.longMessageText = Translate("pu_delete_account_dialog_2_android");
    third.messageText = Translate("pu_delete_account_dialog_3");
    third.greenButtonAction = [] { DataFramework::GetInstance()->StartRoutine(Delete()); };
    first.nextSteps = {second, third};
    return first;
}

DeleteAccountData AccountDeletion::GetFarewell() {
    DeleteAccountData farewell;
    farewell.headerText = Translate("pu_settings_delete_account_button");
    farewell.messageText = Translate("pu_delete_account_uninstall_game");
    farewell.greenButtonText = Translate("pu_delete_account_close_game");
    farewell.greenButtonAction = [] { Engine::World::Get().Quit(); };
    farewell.unclosable = true;
    return farewell;
}

void AccountDeletion::Ask() { PopupManager::GetInstance().ShowPU<PopupDeleteAccount>(OpenFlags::None, GetSteps()); }

}  // namespace Corvex
