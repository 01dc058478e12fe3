#pragma once

#include "engine/scene/Component.h"
#include "game/backend/signin/ISocialLogin.h"

namespace Corvex {

// Sign in with Apple, which this platform doesn't have: nobody is ever signed in with it.
class AppleSignInHelper : public Engine::Component, public ISocialLogin {
public:
    static bool IsSupported() { return false; }

    ThirdPartyLoginTypes GetType() const override { return ThirdPartyLoginTypes::SignInWithApple; }
    bool IsSignedIn() const override { return false; }
    std::string GetUserId() const override { return {}; }
    std::string GetToken() const override { return {}; }
    void SignOut() override {}
};

}  // namespace Corvex
