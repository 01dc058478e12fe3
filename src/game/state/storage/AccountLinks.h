#pragma once

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "game/backend/ComposedErrorCode.h"
#include "game/backend/signin/ISocialLogin.h"
#include "game/foundation/commands/Holders.h"
#include "game/state/storage/CloudSync.h"

namespace Corvex {

class AWSCognitoLambda;

struct SocialAccountErrorEventArgs {
    ThirdPartyLoginTypes thirdPartyLoginType = ThirdPartyLoginTypes::None;
    std::string errorMessage, errorType;
    bool isAwaited = false;   // true if the player is waiting for this login
};

// Links the player's logins to their account in the backend, so that they can continue their game on another device.
class AccountLinks {
public:
    explicit AccountLinks(UserDataBehaviour& userData);

    void Start();   // listens to the login providers, sends existing logins, and tries to sign in to the games service
    void LinkDeviceIdOnce();     // links the account to this device's ID, if an older version of the game had another ID
    void SignOutEverywhere();

    // Called when the player has logged in, or when a provider has done so automatically. If `isPlayerWaiting` is set,
    // a spinner is shown until the state has been synced.
    void OnLoginChanged(ThirdPartyLoginTypes type, bool isPlayerWaiting, bool hasTappedButton);
    void DeleteAllLinkedAccounts(std::function<void()> successCallback,
                                 std::function<void(const std::string& error)> failCallback);
    bool IsLoggingIn() const { return loginsInProgress > 0; }   // true while the player has to wait for a login
    int GetSentLoginCount() const { return sentLoginCount; }   // each login that was sent to the backend may change the account
    ThirdPartyLoginTypes GetSocialPlatformType() const { return ThirdPartyLoginTypes::PlayService; }

    Engine::Event<const SocialAccountErrorEventArgs&> socialAccountErrorOccured;   // the backend has rejected a login
    Engine::Event<> accountMayHaveChanged;   // the backend has accepted a login, perhaps for another account

    static constexpr const char* accountError = "account Error";   // error type of a login that can't be used for this account

private:
    void LinkInBackground(ThirdPartyLoginTypes type) { OnLoginChanged(type, /*isPlayerWaiting=*/false, /*hasTappedButton=*/false); }
    void OnProviderChanged(const ISocialLogin& provider, const LoginChange& change);
    void SendLogin(ISocialLogin& login, bool isPlayerWaiting, bool hasTappedButton);
    void OnLinked(bool isPlayerWaiting, bool hasPlayerReturned);
    void OnLinkFailed(ThirdPartyLoginTypes type, ISocialLogin* loginToSignOut, bool isPlayerWaiting,
                      const ComposedErrorCode& failure);
    void StopWaiting();
    void OnSynced(CloudSync::Result result);
    void EndWaitForSync();
    void TryAutoLogin();
    void OnAuthenticate(bool success);
    void SetLoginsInProgress(int count);
    AWSCognitoLambda& GetLambda() const;

    UserDataBehaviour& userData;
    std::vector<ISocialLogin*> providers;
    std::set<ThirdPartyLoginTypes> missedLogins;   // the backend didn't answer when they were sent
    int loginsInProgress = 0;             // only counts logins that the player has to wait for
    CommandLibrary::Token spinner;
    int loginsCoveredByFirstSync = 0;     // logins in progress that need no sync of their own, see EndWaitForSync()
    int sentLoginCount = 0;
    bool isFirstSyncOver = false;         // the first sync after a login for which the player had to wait
    bool isLinkingDeviceId = false;
};

}  // namespace Corvex
