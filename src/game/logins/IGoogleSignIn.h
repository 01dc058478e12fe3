#pragma once

#include <functional>
#include <memory>
#include <string>

#include "game/backend/signin/ISocialLogin.h"

namespace Corvex {

// The part of Google's sign-in that the game uses. All callbacks are called in a later frame.
class IGoogleSignIn {
public:
    static inline std::shared_ptr<IGoogleSignIn> instance;   // null if this service isn't available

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
