#pragma once

#include "engine/scene/Component.h"
#include "game/backend/signin/ISocialLogin.h"
#include "game/logins/IAppleSignIn.h"

namespace Corvex {

// Lets the player sign in with Apple if the system supports it. Checks at each start whether the last login is still valid.
class AppleSignInHelper : public Engine::Component, public ISocialLogin {
public:
    using Action = std::function<void()>;

    static constexpr const char* AppleUserIdKey = "AppleUserId";
    static constexpr const char* AppleAuthorizationCodeKey = "AppleAuthorizationCode";

    static bool IsSupported() { return IAppleSignIn::instance != nullptr; }
    void SignIn(Action successCallback, IAppleSignIn::Failed errorCallback, int loginOptions, bool autoLogin);
    void SignOut() override;

    // Asks the game's server to revoke the game's access to the player's Apple ID.
    void RevokeAccess(Action successCallback, std::function<void(const std::string& error)> errorCallback);

    ThirdPartyLoginTypes GetType() const override { return ThirdPartyLoginTypes::SignInWithApple; }
    bool IsSignedIn() const override { return signedIn; }
    std::string GetUserId() const override;
    std::string GetToken() const override { return {}; }   // the game's server only needs the user ID

protected:
    void OnStart() override;

private:
    void KeepLogin(const IAppleSignIn::Credential& credential);
    void CheckCredentials();
    void Restore(const std::string& userId);
    void DeleteCredentials();

    bool signedIn = false;
};

}  // namespace Corvex
