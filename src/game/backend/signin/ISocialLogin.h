#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/core/Event.h"
#include "game/backend/records/SyncRecords.h"

namespace Corvex {

enum class SignInResult { Success, NetworkError, Error, Cancelled };

struct LoginChange {
    bool isLoggedIn = false;
    bool isProviderStarting = false;   // the provider's SDK has just started, and the player was still logged in
    bool isAutomatic = false;          // the player hasn't requested the login; also true for logouts
};

// A login with Facebook, Apple, Google or the games service on this device.
class ISocialLogin {
public:
    virtual ~ISocialLogin() = default;

    virtual ThirdPartyLoginTypes GetType() const = 0;
    virtual bool IsSignedIn() const = 0;
    virtual std::string GetUserId() const = 0;
    virtual std::string GetToken() const = 0;   // proves to the backend that the id belongs to the player
    virtual void SignOut() = 0;

    Engine::Event<const LoginChange&> loggedInChanged;
};

// The platform's games service. It can also log the player in without asking.
class IGamesService : public ISocialLogin {
public:
    static inline std::shared_ptr<IGamesService> instance;   // null if the platform has no such service

    ThirdPartyLoginTypes GetType() const override { return ThirdPartyLoginTypes::PlayService; }
    virtual void Authenticate(bool mayAsk, std::function<void(SignInResult result)> finished) = 0;
    virtual void UnlockAchievement(const std::string& id) = 0;
};

}  // namespace Corvex
