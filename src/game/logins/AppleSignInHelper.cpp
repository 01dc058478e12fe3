#include "game/logins/AppleSignInHelper.h"

#include <nlohmann/json.hpp>

#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsLoginData;
using Engine::Preferences;
using Credential = IAppleSignIn::Credential;
using CredentialState = IAppleSignIn::CredentialState;

REGISTER_COMPONENT(AppleSignInHelper)

namespace {

AnalyticsDataDispatcher& GetAnalytics() { return *DataFramework::Get<AnalyticsDataDispatcher>(); }
AnalyticsLoginData DescribeLogin() {
    return AnalyticsLoginData().SetThirdPartyLoginType("SignInWithApple").SetAutoLogin(false);
}

// Tells analytics why the player couldn't log in with their Apple ID.
void ReportFailure(const IAppleSignIn::Error& error) {
    if (error.code == IAppleSignIn::cancelledByUser) {
        GetAnalytics().FireThirdPartyLoginCancelled(DescribeLogin());
    } else {
        GetAnalytics().FireThirdPartyLoginFailed(
            DescribeLogin().SetErrorCode(std::to_string(error.code)).SetErrorReason(error.failureReason));
    }
}

}  // namespace

std::string AppleSignInHelper::GetUserId() const { return Preferences::GetText(AppleUserIdKey); }

// Logs the player in again after a restart, and forgets the login when they revoke it in the system's settings.
void AppleSignInHelper::OnStart() {
    if (!IsSupported()) return;
    IAppleSignIn::instance->SetCredentialsRevokedCallback([self = Engine::Handle(this)] {
        if (self) self->DeleteCredentials();
    });
    CheckCredentials();
}

// Lets the player log in with their Apple ID, so that their progress is linked to it. `loginOptions` says which facts the game asks
// for, such as the player's name. `autoLogin` is false if the player has tapped the login button.
void AppleSignInHelper::SignIn(Action successCallback, IAppleSignIn::Failed errorCallback, int loginOptions, bool autoLogin) {
    if (!IsSupported() || signedIn) return;   // calls neither callback, because nothing was tried
    GetAnalytics().FireThirdPartyLoginAttempting(DescribeLogin());
    const auto self = Engine::Hold(this);   // this object must exist until the player has logged in
    const auto onSuccess = [=, this](const Credential& credential) {
        self->KeepLogin(credential);
        if (successCallback) successCallback();
        loggedInChanged({.isLoggedIn = true, .isAutomatic = autoLogin});
    };
    const auto onError = [self, errorCallback](const IAppleSignIn::Error& error) {
        ReportFailure(error);
        if (errorCallback) errorCallback(error);
    };
    IAppleSignIn::instance->LoginWithAppleId(loginOptions, onSuccess, onError);
}

// The player has logged in with their Apple ID. Saves this, so that they are still logged in at the next start.
void AppleSignInHelper::KeepLogin(const Credential& credential) {
    if (credential.authorizationCode) {   // RevokeAccess() needs this code
        IAppleSignIn::instance->KeepSecret(AppleAuthorizationCodeKey, *credential.authorizationCode);
    }
    Preferences::SetText(AppleUserIdKey, credential.userId);
    signedIn = true;
    GetAnalytics().FireThirdPartyLoginSucceeded(DescribeLogin().SetThirdPartyLoginId(credential.userId));
}

void AppleSignInHelper::SignOut() {
    if (!signedIn) return;
    DeleteCredentials();
    // `isAutomatic` means that the player hasn't tapped a login button. After a tap, they would wait for the game's server.
    loggedInChanged({.isLoggedIn = false, .isAutomatic = true});
}

// --- Stored login

// Asks the system whether the saved login is still valid. If it was revoked, tries to log the player in again without asking them.
void AppleSignInHelper::CheckCredentials() {
    const std::string userId = GetUserId();
    if (userId.empty()) return;
    IAppleSignIn::instance->GetCredentialState(userId, [=, this, self = Engine::Hold(this)](CredentialState state) {
        switch (state) {
            case CredentialState::Authorized: Restore(userId); break;
            case CredentialState::Revoked:
                signedIn = false;
                IAppleSignIn::instance->QuickLogin([this, self](const Credential& credential) { Restore(credential.userId); }, {});
                break;
            case CredentialState::NotFound: DeleteCredentials(); break;
            case CredentialState::Transferred: break;   // the game has another developer now; the player can log in again
        }
    });
}

// Treats the player as signed in, because the system still knows their login.
void AppleSignInHelper::Restore(const std::string& userId) {
    signedIn = true;
    GetAnalytics().FireThirdPartyLoginSucceeded(DescribeLogin().SetThirdPartyLoginId(userId).SetAutoLogin(true));
    loggedInChanged({.isLoggedIn = true, .isProviderStarting = true, .isAutomatic = true});
}

void AppleSignInHelper::DeleteCredentials() {
    signedIn = false;
    Preferences::Delete(AppleUserIdKey);
    IAppleSignIn::instance->KeepSecret(AppleAuthorizationCodeKey, "");
}

// Ends the game's access to the player's Apple ID. A web page does this for the game. It needs the authorization code that the game
// got when the player logged in.
void AppleSignInHelper::RevokeAccess(Action successCallback, std::function<void(const std::string&)> errorCallback) {
    const std::string& page = DataFramework::Get<GameConfigBehaviour>()->GetGameParameters().appleRevokePage;
    const auto request = Engine::WebRequest::Make("POST", page);
    request->headers["Content-Type"] = "application/json";
    request->body = Engine::Json{{"bundleId", Engine::Platform::GetPackageId()},
                                 {"authCode", IAppleSignIn::instance->FindSecret(AppleAuthorizationCodeKey)}}.dump();
    request->Send([=](Engine::WebRequest& done) {
        if (done.GetResult() == Engine::WebResult::Success) {
            if (successCallback) successCallback();
        } else if (errorCallback) {
            errorCallback(done.GetError());
        }
    });
}

}  // namespace Corvex
