#include "game/logins/GoogleSignInHelper.h"

#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsLoginData;
using Engine::Preferences;

REGISTER_COMPONENT(GoogleSignInHelper)

namespace {

AnalyticsDataDispatcher& GetAnalytics() { return *DataFramework::Get<AnalyticsDataDispatcher>(); }
AnalyticsLoginData DescribeLogin() {
    return AnalyticsLoginData().SetThirdPartyLoginType("SignInWithGoogle").SetAutoLogin(false);
}

const std::string& GetWebClientId() {
    return DataFramework::Get<GameConfigBehaviour>()->GetGameParameters().googleWebClientId;
}

}  // namespace

bool GoogleSignInHelper::IsSupported() {
    return IGoogleSignIn::instance && Engine::Platform::GetStore() == "com.android.vending";
}

std::string GoogleSignInHelper::GetUserId() const { return Preferences::GetText(GoogleUserIdKey); }

// Logs in again after a restart.
void GoogleSignInHelper::OnStart() {
    if (!GetUserId().empty()) SignIn([](SignInResult) {}, /*onlySilently=*/true, /*autoLogin=*/true);
}

// Logs the player in with Google, if possible without asking them. `callback` is always called. `autoLogin` is true if the player
// hasn't requested the login.
void GoogleSignInHelper::SignIn(Callback callback, bool onlySilently, bool autoLogin) {
    if (!IsSupported()) return callback(SignInResult::Error);
    if (!Engine::Platform::IsNetworkReachable()) return callback(SignInResult::NetworkError);
    if (!onlySilently) {
        if (isAsking) return callback(SignInResult::Cancelled);   // the player is already being asked to log in
        isAsking = true;
    }
    GetAnalytics().FireThirdPartyLoginAttempting(DescribeLogin());
    GetCredential(onlySilently, [=, this](const Answer& answer) {
        if (!onlySilently) isAsking = false;
        OnCredential(answer, autoLogin);
        callback(answer.result);
    });
}

// Asks the player to sign in again, for example before their account is deleted. If they weren't signed in before, they are signed
// out again, because this only proves who they are.
void GoogleSignInHelper::Confirm(Callback callback) {
    if (!IsSupported()) return callback(SignInResult::Error);
    if (!Engine::Platform::IsNetworkReachable()) return callback(SignInResult::NetworkError);
    IGoogleSignIn::instance->SignIn(GetWebClientId(), [=, this, self = Engine::Hold(this)](const Answer& answer) {
        const bool isOtherAccount = answer.result == SignInResult::Success && signedIn && answer.userId != GetUserId();
        if (isOtherAccount) {
            SignOut();   // otherwise the game would use the other account after a restart
        } else if (!signedIn) {
            IGoogleSignIn::instance->SignOut();
        }
        callback(isOtherAccount ? SignInResult::Error : answer.result);
    });
}

// Logs the player in without asking them. If that fails, lets them choose an account, unless `onlySilently` is set. Keeps this
// object alive (by `self`) until the end, because `answered` uses it.
void GoogleSignInHelper::GetCredential(bool onlySilently, std::function<void(const Answer&)> answered) {
    IGoogleSignIn::instance->SignInSilently(GetWebClientId(), [=, self = Engine::Hold(this)](const Answer& answer) {
        if (answer.result == SignInResult::Success || onlySilently) return answered(answer);
        IGoogleSignIn::instance->SignIn(GetWebClientId(), [self, answered](const Answer& choice) { answered(choice); });
    });
}

// Reports the result of a login. If it has succeeded, remembers the account for the next start.
void GoogleSignInHelper::OnCredential(const Answer& answer, bool autoLogin) {
    switch (answer.result) {
        case SignInResult::Success:
            StartRoutine(ReportLogin(answer.userId));
            Preferences::SetText(GoogleUserIdKey, answer.userId);
            token = answer.token;
            signedIn = true;
            loggedInChanged({.isLoggedIn = true, .isAutomatic = autoLogin});
            break;
        case SignInResult::Cancelled: GetAnalytics().FireThirdPartyLoginCancelled(DescribeLogin()); break;
        case SignInResult::Error:
            GetAnalytics().FireThirdPartyLoginFailed(DescribeLogin().SetErrorCode(answer.error));
            break;
        case SignInResult::NetworkError: break;
    }
}

// Tells analytics that the player was logged in. When the game starts, this can happen before the player's state is loaded, and
// analytics only starts after that.
Engine::Routine GoogleSignInHelper::ReportLogin(std::string userId) {
    co_await Engine::Until{[] { return GetPlayer().IsInitialized(); }};
    // In analytics, all logins with Google count as automatic.
    GetAnalytics().FireThirdPartyLoginSucceeded(DescribeLogin().SetThirdPartyLoginId(std::move(userId)).SetAutoLogin(true));
}

// Logs the player out, and forgets their account, so that they aren't logged in again at the next start.
void GoogleSignInHelper::SignOut() {
    if (!IsSupported()) return;
    IGoogleSignIn::instance->SignOut();
    signedIn = false;
    token.clear();
    Preferences::Delete(GoogleUserIdKey);
    // `isAutomatic` means that the player hasn't tapped a login button. After a tap, they would wait for the game's server.
    loggedInChanged({.isLoggedIn = false, .isAutomatic = true});
}

}  // namespace Corvex
