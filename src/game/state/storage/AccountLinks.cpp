#include "game/state/storage/AccountLinks.h"

#include <algorithm>

#include "engine/core/Enum.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/GameConfigLoader.h"
#include "game/backend/PlayerIdHelper.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/JsonDataExtension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "sdk/orbix/OrbixService.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsLoginData;
using Engine::Json;
using Extension::JsonDataExtension;
using enum ThirdPartyLoginTypes;

namespace {

bool IsBlank(const std::string& text) { return text.find_first_not_of(' ') == text.npos; }

// Returns all services with which the player can log in.
std::vector<ISocialLogin*> FindLoginProviders() {
    std::vector<ISocialLogin*> providers;
    for (const auto& login : DataFramework::GetInstance()->GetComponentsInChildren<ISocialLogin>(/*withInactive=*/true)) {
        providers.push_back(login.Get());
    }
    if (IGamesService::instance) providers.push_back(IGamesService::instance.get());
    return providers;
}

}  // namespace

AccountLinks::AccountLinks(UserDataBehaviour& userData) : userData(userData) {}

// Players can log in with services such as Facebook. The backend links these logins to the player's account, so that they can go on
// playing on another device. This function is called when the game starts. It links the logins that the player already has, and
// makes sure that later logins are linked, too.
void AccountLinks::Start() {
    providers = FindLoginProviders();
    for (ISocialLogin* provider : providers) {
        provider->loggedInChanged.Add(userData, [this, provider](const LoginChange& change) {
            OnProviderChanged(*provider, change);
        });
        const bool isGamesService = provider->GetType() == PlayService;   // see TryAutoLogin() below
        if (!isGamesService) LinkInBackground(provider->GetType());       // does nothing if the player isn't logged in there
    }
    // A successful sync shows that the backend responds. So it now also gets the logins that it has missed.
    userData.GetCloudSync().syncSuccess.Add(userData, [this] {
        for (const ThirdPartyLoginTypes type : std::exchange(missedLogins, {})) LinkInBackground(type);
    });
    TryAutoLogin();   // tries to log the player in to the phone's games service, and links this login, too
}

// Called when the player was logged in to a service such as Facebook, or logged out. The backend links logins to the player's
// account. The player has to wait for that if they have just tapped the login button, or while the game is starting.
void AccountLinks::OnProviderChanged(const ISocialLogin& provider, const LoginChange& change) {
    // If the player was still logged in when the service started, the login is usually linked already, so they don't have to wait.
    const bool isNewLogin = !change.isProviderStarting;
    const bool hasTappedButton = isNewLogin && !change.isAutomatic;
    const bool isGameStarting = !userData.GetFinishedStartup();
    const bool isPlayerWaiting = hasTappedButton || (isNewLogin && isGameStarting);
    OnLoginChanged(provider.GetType(), isPlayerWaiting, hasTappedButton);   // sends the login, unless the player was logged out
}

void AccountLinks::SignOutEverywhere() {
    for (ISocialLogin* login : providers) {
        if (login->GetType() != PlayService && login->IsSignedIn()) login->SignOut();
    }
}

void AccountLinks::OnLoginChanged(ThirdPartyLoginTypes type, bool isPlayerWaiting, bool hasTappedButton) {
    for (ISocialLogin* login : providers) {
        if (login->GetType() == type && login->IsSignedIn()) SendLogin(*login, isPlayerWaiting, hasTappedButton);
    }
}

// Sends a login, for example with Facebook, to the backend. If the login is new, the backend links it to the player's account. If
// it belongs to another account, the player gets that account back. `isPlayerWaiting` is true if the player can't continue until
// the backend has answered. `hasTappedButton` is false if the service has logged them in automatically.
void AccountLinks::SendLogin(ISocialLogin& login, bool isPlayerWaiting, bool hasTappedButton) {
    if (isPlayerWaiting) SetLoginsInProgress(loginsInProgress + 1);   // shows a spinner
    const auto onResult = [=, this, keepAlive = Engine::Hold(&userData)](const ThirdPartyLoginResult& result) {
        const bool isKnownLogin = result.hasThirdPartyId;   // an account in the backend already had it
        // Automatic logins are repeated at each start, usually for the account that the player already has. So only a tapped button
        // shows that they want an earlier account back.
        OnLinked(isPlayerWaiting, /*hasPlayerReturned=*/hasTappedButton && isKnownLogin);
    };
    const ThirdPartyLoginTypes type = login.GetType();
    // If the backend says that the login can't be used for this account, the player is signed out of the service. But they stay
    // signed in to the phone's games service, because it also has their achievements.
    ISocialLogin* const loginToSignOut = type == PlayService ? nullptr : &login;
    const auto onFailure = [=, this, keepAlive = Engine::Hold(&userData)](const ComposedErrorCode& failure) {
        OnLinkFailed(type, loginToSignOut, isPlayerWaiting, failure);
    };
    // The player may get another account now. A sync that is still running compares this count, and then asks the backend again.
    ++sentLoginCount;
    const auto send = [&] {
        GetLambda().ThirdPartyLoginAsync(type, login.GetUserId(), login.GetToken(), /*removeLinkedAccount=*/false,
                                         {.onResult = onResult, .onFailure = onFailure});
    };
    const bool isSent = Engine::Guard(send, "while linking a login");
    if (!isSent && isPlayerWaiting) StopWaiting();
}

// Called when the backend has accepted a login, for example with Facebook. If the player has used this login on another device,
// they have that device's account now. So compares their progress with the account's, and gets the configuration for this account.
//
// `isPlayerWaiting` is true if the player can't continue until that is done. `hasPlayerReturned` is true if they have tapped the
// login button to get back to an earlier account. If the progress differs, they are then asked at once which one to keep.
void AccountLinks::OnLinked(bool isPlayerWaiting, bool hasPlayerReturned) {
    userData.GetSettings().SetProgressSyncDate("");   // only kept because saved games contain this date
    accountMayHaveChanged();   // an event
    // When the game starts, the player may have to wait for several logins. The first sync is enough for all of them. So the logins
    // that are still in progress when it ends need no sync of their own. `loginsCoveredByFirstSync` counts them.
    const bool isAlreadySynced = isPlayerWaiting && loginsCoveredByFirstSync > 0;
    if (isAlreadySynced) return StopWaiting();   // also reduces the count
    const CloudSync::Callback onSynced = [this](CloudSync::Result synced) { OnSynced(synced); };
    userData.GetCloudSync().SyncProgress(isPlayerWaiting ? onSynced : nullptr, /*force=*/true, hasPlayerReturned);
    if (const auto loader = DataFramework::Find<GameConfigLoader>()) loader->RequestConfigurationForNewAccount();
}

// Called when the backend couldn't link a login, for example with Facebook, to the player's account. If it has rejected the login,
// tells the player why. If the connection was lost, the login is sent again after the next sync.
void AccountLinks::OnLinkFailed(ThirdPartyLoginTypes type, ISocialLogin* loginToSignOut, bool isPlayerWaiting,
                                const ComposedErrorCode& failure) {
    if (isPlayerWaiting) StopWaiting();
    const Json& error = failure.originJsonData;
    const std::string errorType = JsonDataExtension::GetStringValue(error, "errorType").value_or("");
    const bool isForOtherAccount = errorType == accountError;
    if (!isForOtherAccount) {
        missedLogins.insert(type);
        if (isPlayerWaiting) userData.SyncWithServer();   // otherwise, the next sync would only follow after a won level
    }
    if (IsBlank(errorType)) return;   // the backend has sent nothing that the player could be told
    socialAccountErrorOccured(
        {type, JsonDataExtension::GetStringValue(error, "errorMessage").value_or(""), errorType, isPlayerWaiting});
    // The login belongs to another account, or the player's account already has another login of this type. They can never use this
    // login with their account, so sign them out of the service.
    if (isForOtherAccount && loginToSignOut) loginToSignOut->SignOut();
}

// The player no longer has to wait for a login that has failed, or that needs no sync of its own.
void AccountLinks::StopWaiting() {
    SetLoginsInProgress(loginsInProgress - 1);
    loginsCoveredByFirstSync = std::max(0, loginsCoveredByFirstSync - 1);
}

// After a login, the player has to wait until their progress is synced with their account. Called when that sync has ended, or when
// it couldn't start because another one is running. In the second case, the player waits for the other sync.
void AccountLinks::OnSynced(CloudSync::Result result) {
    const auto endWait = [this, keepAlive = Engine::Hold(&userData)] { EndWaitForSync(); };
    if (result == CloudSync::Result::AlreadySyncing) {
        userData.StartRoutine(userData.GetCloudSync().WaitForSyncs(endWait));
    } else {
        endWait();
    }
}

// Called when the player's progress was synced after a login.
void AccountLinks::EndWaitForSync() {
    SetLoginsInProgress(loginsInProgress - 1);   // the player can continue, unless they have to wait for another login
    if (isFirstSyncOver) return;
    isFirstSyncOver = true;
    // When the game starts, several services may log the player in at the same time. The first sync is enough for all of them. So
    // OnLinked() starts no sync for those that are still in progress now.
    loginsCoveredByFirstSync = loginsInProgress;
}

void AccountLinks::SetLoginsInProgress(int count) {
    loginsInProgress = count;
    const bool isSeen = count >= 1 && userData.GetFinishedStartup();
    spinner = isSeen ? userData.GetCloudSync().dialogs->ShowSpinner() : nullptr;
}

// --- Games service

// Signs in to the platform's games service without asking the player. Only tries it at the first start, and if it worked the last
// time.
void AccountLinks::TryAutoLogin() {
    UserSettings& settings = userData.GetSettings();
    IGamesService* service = IGamesService::instance.get();
    if (!service) return;
    if (service->IsSignedIn()) {
        LinkInBackground(PlayService);   // links the login to the player's account in the backend
    } else if (!settings.GetAutoLoginTried() || settings.GetThirdPartyLoggedIn()) {
        service->Authenticate(/*mayAsk=*/false, [this, keepAlive = Engine::Hold(&userData)](SignInResult result) {
            if (result == SignInResult::NetworkError) return;   // the next start tries it again
            OnAuthenticate(result == SignInResult::Success);
        });
    }
}

// Called when the automatic sign-in to the games service has succeeded or failed.
void AccountLinks::OnAuthenticate(bool success) {
    UserSettings& settings = userData.GetSettings();
    settings.SetGooglePlayLoginTried(true);
    settings.SetAutoLoginTried(true);
    settings.SetThirdPartyLoggedIn(success);
    if (success) LinkInBackground(PlayService);

    const auto analytics = DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>();
    AnalyticsLoginData login;
    login.SetThirdPartyLoginType(Engine::ToName(PlayService)).SetAutoLogin(true);
    if (success) {
        analytics->FireThirdPartyLoginSucceeded(std::move(login));
    } else {
        analytics->FireThirdPartyLoginFailed(login.SetErrorCode("Unkown Error"));   // analytics knows this spelling
    }
}

// --- Links

// The ID of a device is called Orbix. Older versions of the game may have saved another ID for the player. In that case, links the
// Orbix to the player's account, once.
void AccountLinks::LinkDeviceIdOnce() {
    UserSettings& settings = userData.GetSettings();
    if (!settings.GetRequiresOrbixLinking() || isLinkingDeviceId) return;
    if (DataFramework::Get<PlayerIdHelper>()->IsUsingOrbix()) return settings.SetRequiresOrbixLinking(false);

    const std::string orbix = Vantor::OrbixSdk::OrbixService::GetService().GetOrbix();
    isLinkingDeviceId = true;
    const auto onFailure = [this, keepAlive = Engine::Hold(&userData)](const ComposedErrorCode&) {
        isLinkingDeviceId = false;   // LinkDeviceIdOnce() tries again later
    };
    const auto onResult = [this, keepAlive = Engine::Hold(&userData)](const ThirdPartyLoginResult&) {
        isLinkingDeviceId = false;
        userData.GetSettings().SetRequiresOrbixLinking(false);
    };
    GetLambda().ThirdPartyLoginAsync(OrbixOneTimeLinking, orbix, /*thirdPartyToken=*/"", /*removeLinkedAccount=*/false,
                                     {.onResult = onResult, .onFailure = onFailure});
}

// Separates all logins from the player's account, for example because they delete the account.
void AccountLinks::DeleteAllLinkedAccounts(std::function<void()> successCallback,
                                           std::function<void(const std::string&)> failCallback) {
    const auto onResult = [successCallback](const ThirdPartyLoginResult&) { successCallback(); };
    const auto onFailure = [failCallback](const ComposedErrorCode& failure) {
        const auto& unreadableResponse = failure.originCFException;
        const auto message = JsonDataExtension::GetStringValue(failure.originJsonData, "errorMessage");
        failCallback(unreadableResponse ? unreadableResponse->responseText : message.value_or(""));
    };
    // Without a type and an ID, this applies to all logins.
    GetLambda().ThirdPartyLoginAsync(None, "", "", /*removeLinkedAccount=*/true, {.onResult = onResult, .onFailure = onFailure});
}

AWSCognitoLambda& AccountLinks::GetLambda() const { return *DataFramework::Get<AWSCognitoLambda>(); }

}  // namespace Corvex
