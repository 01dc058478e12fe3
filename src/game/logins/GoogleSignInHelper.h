#pragma once

#include <functional>

#include "engine/scene/Component.h"
#include "game/backend/signin/ISocialLogin.h"
#include "game/logins/IGoogleSignIn.h"

namespace Corvex {

// Signs the player in with Google, and again, without asking him, at each start.
class GoogleSignInHelper : public Engine::Component, public ISocialLogin {
public:
    using Callback = std::function<void(SignInResult result)>;

    static constexpr const char* GoogleUserIdKey = "GoogleUserId";

    static bool IsSupported();
    void SignIn(Callback callback, bool interruptOnFirstFail, bool autoLogin);   // the first: never ask him
    void SignOut() override;

    // Lets the player prove once more who he is; another one is an error. Nobody hears of this login: it must not move him to
    // another account.
    void Confirm(Callback callback);

    ThirdPartyLoginTypes GetType() const override { return ThirdPartyLoginTypes::SignInWithGoogle; }
    bool IsSignedIn() const override { return signedIn; }
    std::string GetUserId() const override;
    std::string GetToken() const override { return token; }

protected:
    void OnStart() override;

private:
    using Answer = IGoogleSignIn::Answer;

    Engine::Routine Restore();
    void GetCredential(bool interruptOnFirstFail, std::function<void(const Answer& answer)> answered);
    void OnCredential(const Answer& answer, bool autoLogin);

    bool signedIn = false, isAsking = false;
    std::string token;
};

}  // namespace Corvex
