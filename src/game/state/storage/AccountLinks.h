#pragma once

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "game/backend/signin/ISocialLogin.h"
#include "game/foundation/commands/Holders.h"
#include "game/state/storage/CloudSync.h"

namespace Corvex {

class AWSCognitoLambda;

struct SocialAccountErrorEventArgs {
    ThirdPartyLoginTypes thirdPartyLoginType = ThirdPartyLoginTypes::None;
    std::string errorMessage, errorType;
    bool isAwaited = false;   // by the player, who has just logged in
};

// Tells the backend of the player's logins, so that the state of his account can be offered on any of his devices.
class AccountLinks {
public:
    explicit AccountLinks(UserDataBehaviour& userData);

    void Start();   // listens to the providers, tells of those that are logged in, and tries the games service
    void CheckLinkedOrbix();     // links the account, once, to the identifier of the device
    void SignOutEverywhere();

    // The player has just logged in, or the provider did so by itself. A login that blocks shows the spinner until its
    // sync is over.
    void OnLoginChanged(ThirdPartyLoginTypes type, bool shouldBlock, bool autoLogin);
    void DeleteAllLinkedAccounts(std::function<void()> successCallback,
                                 std::function<void(const std::string& error)> failCallback);
    bool IsLoggingIn() const { return loginsInProgress > 0; }   // and the player has to wait for it
    int GetToldCount() const { return toldCount; }              // each login may lead to another account as soon as it is told
    ThirdPartyLoginTypes GetSocialPlatformType() const { return ThirdPartyLoginTypes::PlayService; }

    Engine::Event<const SocialAccountErrorEventArgs&> socialAccountErrorOccured;   // the backend rejected a login
    Engine::Event<> accountMayHaveChanged;                                         // it took one, maybe of another account

    static constexpr const char* accountError = "account Error";                   // the login is of no use to this account

private:
    static constexpr double shortestPause = 2, longestPause = 60;   // seconds

    void ThirdPartyLogin(ISocialLogin& login, bool shouldBlock, bool autoLogin);
    void TellAgain();
    Engine::Routine TellLater();
    void OnSynced(CloudSync::Result result);
    void TryAutoLogin();
    void OnAuthenticate(bool success);
    void SetLoginsInProgress(int count);
    AWSCognitoLambda& GetLambda() const;

    UserDataBehaviour& userData;
    std::vector<ISocialLogin*> providers;
    std::set<ThirdPartyLoginTypes> untold;   // logins of which the backend couldn't hear: they are told again once it answers
    double untilToldAgain = shortestPause;
    int loginsInProgress = 0;             // those that block
    CommandLibrary::Token spinner;
    int loginsToIgnore = 0;
    int toldCount = 0;
    bool initialSyncSucceeded = false;
    bool isLinkingOrbix = false;
};

}  // namespace Corvex
