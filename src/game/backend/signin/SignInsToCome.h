#pragma once

#include "engine/scene/Component.h"
#include "game/foundation/hub/ISocialLogin.h"

namespace Corvex {

// Logins that are still to come: nobody is signed in.
class SignInToCome : public Engine::Component, public ISocialLogin {
public:
    bool IsSignedIn() const override { return false; }
    std::string GetUserId() const override { return {}; }
    std::string GetToken() const override { return {}; }
    void SignOut() override {}
};

class FBHandler : public SignInToCome {
public:
    static Engine::Routine WaitForSdk() { co_return; }   // until it has started, at most two seconds
};
class AppleSignInHelper : public SignInToCome {};
class GoogleSignInHelper : public SignInToCome {};

}  // namespace Corvex
