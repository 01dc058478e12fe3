#pragma once

#include "engine/scene/Component.h"
#include "game/backend/signin/ISocialLogin.h"
#include "game/logins/IAppleSignIn.h"

namespace Corvex {

// Signs the player in with his Apple ID where the system offers that, and asks at each start whether it still holds.
class AppleSignInHelper : public Engine::Component, public ISocialLogin {
public:
    using Action = std::function<void()>;

    static constexpr const char* AppleUserIdKey = "AppleUserId";
    static constexpr const char* AppleAuthorizationCodeKey = "AppleAuthorizationCode";

    static bool IsSupported() { return IAppleSignIn::instance != nullptr; }
    void SignIn(Action successCallback, IAppleSignIn::Failed errorCallback, int loginOptions, bool autoLogin);
    void SignOut() override;

    // Asks the maker's service to end what Apple has granted the game.
    void CallNewServiceWithSIWATokenToRevoke(Action successCallback, std::function<void(const std::string& error)> errorCallback);

    ThirdPartyLoginTypes GetType() const override { return ThirdPartyLoginTypes::SignInWithApple; }
    bool IsSignedIn() const override { return signedIn; }
    std::string GetUserId() const override;
    std::string GetToken() const override { return {}; }   // the backend takes the id alone

protected:
    void OnStart() override;

private:
    void CheckCredentials();
    void Restore(const std::string& userId);
    void DeleteCredentials();

    bool signedIn = false;
};

}  // namespace Corvex
