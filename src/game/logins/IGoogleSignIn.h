#pragma once

#include <functional>
#include <memory>
#include <string>

#include "game/backend/signin/ISocialLogin.h"

namespace Corvex {

// Google's sign-in, as far as the game uses it. It answers in a later frame.
class IGoogleSignIn {
public:
    static inline std::shared_ptr<IGoogleSignIn> instance;   // none where there is no such service

    struct Answer {
        SignInResult result = SignInResult::Error;
        std::string userId, token;
        std::string error;
    };

    virtual ~IGoogleSignIn() = default;
    virtual void SignInSilently(const std::string& webClientId, std::function<void(const Answer& answer)> completed) = 0;
    virtual void SignIn(const std::string& webClientId, std::function<void(const Answer& answer)> completed) = 0;
    virtual void SignOut() = 0;
};

}  // namespace Corvex
