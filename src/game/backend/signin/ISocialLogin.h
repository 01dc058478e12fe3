#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/core/Event.h"
#include "game/backend/records/SyncRecords.h"

namespace Corvex {

enum class SignInResult { Success, NetworkError, Error, Cancelled };

// A login that the player has on this device, with Facebook, Apple, Google or the games service.
class ISocialLogin {
public:
    virtual ~ISocialLogin() = default;

    virtual ThirdPartyLoginTypes GetType() const = 0;
    virtual bool IsSignedIn() const = 0;
    virtual std::string GetUserId() const = 0;
    virtual std::string GetToken() const = 0;   // by which the backend can tell that the id is the player's
    virtual void SignOut() = 0;

    Engine::Event<bool, bool, bool> loggedInChanged;   // logged in, while the provider starts, by itself
};

// The platform's games service, which can also sign the player in without asking him.
class IGamesService : public ISocialLogin {
public:
    static inline std::shared_ptr<IGamesService> instance;   // none where there is no such service

    ThirdPartyLoginTypes GetType() const override { return ThirdPartyLoginTypes::PlayService; }
    virtual void Authenticate(bool mayAsk, std::function<void(SignInResult result)> finished) = 0;
    virtual void UnlockAchievement(const std::string& id) = 0;   // of who is signed in
};

}  // namespace Corvex
