#pragma once

#include <functional>

#include "engine/scene/Component.h"
#include "game/backend/signin/ISocialLogin.h"
#include "game/logins/IGoogleSignIn.h"

namespace Corvex {

// Lets the player sign in with Google. Logs them in again at each start of the game, without asking.
class GoogleSignInHelper : public Engine::Component, public ISocialLogin {
public:
    using Callback = std::function<void(SignInResult result)>;

    static constexpr const char* GoogleUserIdKey = "GoogleUserId";

    static bool IsSupported();
    // First tries to log in without asking the player. If that fails, asks them, unless onlySilently is true.
    void SignIn(Callback callback, bool onlySilently, bool autoLogin);
    void SignOut() override;

    // Asks the player to sign in again, to prove their identity. It is an error if they choose a different account.
    // loggedInChanged isn't called for this login, because it must not change the player's account.
    void Confirm(Callback callback);

    ThirdPartyLoginTypes GetType() const override { return ThirdPartyLoginTypes::SignInWithGoogle; }
    bool IsSignedIn() const override { return signedIn; }
    std::string GetUserId() const override;
    std::string GetToken() const override { return token; }

protected:
    void OnStart() override;

private:
    using Answer = IGoogleSignIn::Answer;

    void GetCredential(bool onlySilently, std::function<void(const Answer& answer)> answered);
    void OnCredential(const Answer& answer, bool autoLogin);
    Engine::Routine ReportLogin(std::string userId);

    bool signedIn = false, isAsking = false;
    std::string token;
};

}  // namespace Corvex
