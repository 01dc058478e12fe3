#include "game/state/storage/AccountLinks.h"

#include <algorithm>

#include "engine/core/Enum.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/ErrorCodes.h"
#include "game/backend/GameConfigLoader.h"
#include "game/backend/PlayerIdHelper.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/commands/Attention.h"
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

AccountLinks::AccountLinks(UserDataBehaviour& userData) : userData(userData) {}

void AccountLinks::Start() {
    providers.clear();
    for (const auto& login : DataFramework::GetInstance()->GetComponentsInChildren<ISocialLogin>(true)) {
        providers.push_back(login.Get());
    }
    if (IGamesService::instance) providers.push_back(IGamesService::instance.get());
    for (ISocialLogin* login : providers) {
        login->loggedInChanged.Add(userData, [this, login](bool, bool onInit, bool autoLogin) {
            // Don't interrupt players with an automatic login if they are already playing.
            const bool comesLate = autoLogin && userData.GetFinishedStartup();
            OnLoginChanged(login->GetType(), !onInit && !comesLate, autoLogin);
        });
        if (login->GetType() != PlayService) OnLoginChanged(login->GetType(), false, true);
    }
    userData.GetCloudSync().syncSuccess.Add(userData, [this] { SendAgain(); });
    GetLambda().serverSeen.Add(userData, [this] { SendAgain(); });
    TryAutoLogin();
}

void AccountLinks::SendAgain() {
    for (const ThirdPartyLoginTypes type : std::exchange(unsentLogins, {})) OnLoginChanged(type, false, true);
}

// Retries after a delay. The backend may only have been busy for a moment, and the next regular request may be hours away.
Engine::Routine AccountLinks::SendLater() {
    co_await Engine::RealSeconds{std::exchange(retryDelay, std::min(2 * retryDelay, maxRetryDelay))};
    // Wait until the player isn't busy, because the sync may have to ask them a question.
    co_await Engine::While{[] { return Attention::isPlayerFree && !Attention::isPlayerFree(); }};
    SendAgain();
}

void AccountLinks::SignOutEverywhere() {
    for (ISocialLogin* login : providers) {
        if (login->GetType() != PlayService && login->IsSignedIn()) login->SignOut();
    }
}

void AccountLinks::OnLoginChanged(ThirdPartyLoginTypes type, bool shouldBlock, bool autoLogin) {
    for (ISocialLogin* login : providers) {
        if (login->GetType() == type && login->IsSignedIn()) ThirdPartyLogin(*login, shouldBlock, autoLogin);
    }
}

void AccountLinks::ThirdPartyLogin(ISocialLogin& login, bool shouldBlock, bool autoLogin) {
    const ThirdPartyLoginTypes type = login.GetType();
    if (shouldBlock) SetLoginsInProgress(loginsInProgress + 1);
    const auto fail = [=, this, hub = Engine::Hold(&userData)] {
        if (!shouldBlock) return;
        SetLoginsInProgress(loginsInProgress - 1);
        loginsToIgnore = std::max(0, loginsToIgnore - 1);
    };
    const auto onResult = [=, this, hub = Engine::Hold(&userData)](const ThirdPartyLoginResult& result) {
        retryDelay = minRetryDelay;
        userData.GetSettings().SetProgressSyncDate("");
        accountMayHaveChanged();
        if (shouldBlock && loginsToIgnore > 0) return fail();
        const CloudSync::Callback callback = [this](CloudSync::Result synced) { OnSynced(synced); };
        userData.GetCloudSync().SyncProgress(shouldBlock ? callback : nullptr, true,
                                             shouldBlock && result.hasThirdPartyId && !autoLogin);
        if (const auto loader = DataFramework::Find<GameConfigLoader>()) loader->RequestConfigurationForNewAccount();
    };
    const auto onFailure = [=, this, &login](const ComposedErrorCode& failure) {
        fail();
        const Json& error = failure.originJsonData;
        const std::string errorType = JsonDataExtension::GetStringValue(error, "errorType").value_or("");
        if (errorType != accountError && !failure.Is(ErrorCodes::thirdPartyLoginUnsuccessful)) {
            unsentLogins.insert(type);
            userData.StartRoutine(SendLater());
        }
        if (errorType.find_first_not_of(' ') == errorType.npos) return;
        socialAccountErrorOccured(
            {type, JsonDataExtension::GetStringValue(error, "errorMessage").value_or(""), errorType, shouldBlock});
        if (errorType == accountError && type != PlayService) login.SignOut();
    };
    ++sentCount;
    const auto ask = [&] {
        GetLambda().ThirdPartyLoginAsync(type, login.GetUserId(), login.GetToken(), false,
                                         {.onResult = onResult, .onFailure = onFailure});
    };
    if (!Engine::Guard(ask, "while linking a login")) fail();
}

void AccountLinks::OnSynced(CloudSync::Result result) {
    const auto finish = [this, hub = Engine::Hold(&userData)] {
        SetLoginsInProgress(loginsInProgress - 1);
        if (!std::exchange(initialSyncSucceeded, true)) {
            loginsToIgnore = loginsInProgress;   // the sync that has just finished included these logins
        }
    };
    if (result == CloudSync::Result::AlreadySyncing) {
        userData.StartRoutine(userData.GetCloudSync().WaitForSyncs(finish));
    } else {
        finish();
    }
}

void AccountLinks::SetLoginsInProgress(int count) {
    loginsInProgress = count;
    const bool isSeen = count >= 1 && userData.GetFinishedStartup();
    spinner = isSeen ? userData.GetCloudSync().dialogs->ShowSpinner() : nullptr;
}

// --- Games service

void AccountLinks::TryAutoLogin() {
    UserSettings& settings = userData.GetSettings();
    IGamesService* service = IGamesService::instance.get();
    if (!service) return;
    if (service->IsSignedIn()) {
        OnLoginChanged(PlayService, false, true);
    } else if (!settings.GetAutoLoginTried() || settings.GetThirdPartyLoggedIn()) {
        service->Authenticate(false, [this, hub = Engine::Hold(&userData)](SignInResult result) {
            OnAuthenticate(result == SignInResult::Success);
        });
    }
}

void AccountLinks::OnAuthenticate(bool success) {
    UserSettings& settings = userData.GetSettings();
    settings.SetGooglePlayLoginTried(true);
    settings.SetAutoLoginTried(true);
    settings.SetThirdPartyLoggedIn(success);
    if (success) OnLoginChanged(PlayService, false, true);

    const auto analytics = DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>();
    AnalyticsLoginData login;
    login.SetThirdPartyLoginType(Engine::ToName(PlayService)).SetAutoLogin(true);
    if (success) {
        analytics->FireThirdPartyLoginSucceeded(std::move(login));
    } else {
        analytics->FireThirdPartyLoginFailed(login.SetErrorCode("Unkown Error"));
    }
}

// --- Links

void AccountLinks::CheckLinkedOrbix() {
    UserSettings& settings = userData.GetSettings();
    if (!settings.GetRequiresOrbixLinking() || isLinkingOrbix) return;
    if (DataFramework::Get<PlayerIdHelper>()->IsUsingOrbix()) return settings.SetRequiresOrbixLinking(false);

    const std::string orbix = Vantor::OrbixSdk::OrbixService::GetService().GetOrbix();
    isLinkingOrbix = true;
    const auto fail = [this, hub = Engine::Hold(&userData)](const ComposedErrorCode&) {
        isLinkingOrbix = false;   // CheckLinkedOrbix() tries again later
    };
    const auto onResult = [this, hub = Engine::Hold(&userData)](const ThirdPartyLoginResult&) {
        isLinkingOrbix = false;
        userData.GetSettings().SetRequiresOrbixLinking(false);
    };
    GetLambda().ThirdPartyLoginAsync(OrbixOneTimeLinking, orbix, "", false,
                                     {.onResult = onResult, .onFailure = fail});
}

void AccountLinks::DeleteAllLinkedAccounts(std::function<void()> successCallback,
                                           std::function<void(const std::string&)> failCallback) {
    GetLambda().ThirdPartyLoginAsync(
        None, "", "", true,
        {.onResult = [successCallback](const ThirdPartyLoginResult&) { successCallback(); },
         .onFailure =
             [failCallback](const ComposedErrorCode& failure) {
                 const auto& silence = failure.originCFException;
                 const auto message = JsonDataExtension::GetStringValue(failure.originJsonData, "errorMessage");
                 failCallback(silence ? silence->responseText : message.value_or(""));
             }});
}

AWSCognitoLambda& AccountLinks::GetLambda() const { return *DataFramework::Get<AWSCognitoLambda>(); }

}  // namespace Corvex
